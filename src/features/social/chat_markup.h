#pragma once
#include <string>

#include "lua/lua_handle.h"

// The rich text of chat lines and notices. Views draw its links, colours and images:
//
//     <image name=Emoji:smile,2.9/>
//     <href param=4,1,1001,35,60,0,1700000000,0><color=#00FF00>Port(35,60)</color></href>
//
// A number that is too large throws std::invalid_argument: the line is then neither sent nor shown.
namespace chat_markup {

// Converts typed text to the text that is sent: {3} is an emoji, <2-15> the item in slot 15 of bag 2, and
// (1001,35,60) a position on map 1001. Other text in brackets stays as typed. The code of a missing item is
// removed.
std::string GetSendMessage(const std::string& input);
std::string ParseEmoji(const std::string& input);
std::string ParseItem(const std::string& input);
std::string ParsePosition(const std::string& input);

// Players choose the names of roles and guilds. Makes markup in a name visible as plain text.
std::string PlainName(const std::string& name);

// Returns the text to show for a notice's parameter. The parameter begins with the number of its kind
// (ChatParamType): "1,9,Bob" is a role's name.
std::string GetParamValue(const std::string& param);
// Returns the text of the notice's row. {1} in it is replaced by the first parameter; "#" separates the
// parameters. Markup in the parameters becomes visible plain text.
std::string ParseNotice(const LuaTable& cfg, const std::string& param);
// Like `ParseNotice`, but the parameters are in the text itself: "It is {5,7} o'clock". If it names a player or
// guild, it can't contain links that call scripts.
std::string ParseSpecialNotice(const std::string& text);

// Links of notices call a function of the scripts, and players must not be able to send them. If a line contains
// such a link, all its markup becomes visible plain text.
std::string WithoutScriptLinks(const std::string& line);

}  // namespace chat_markup
