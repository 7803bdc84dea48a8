#pragma once
#include <string>

#include "lua/lua_handle.h"

// The rich text of chat lines and notices. Views draw its links, colours and images:
//
//     <image name=Emoji:smile,2.9/>   <href
//     param=4,1,1001,35,60,0,1700000000,0><color=#00FF00>Port(35,60)</color></href>
//
// A number that is too large for its place throws std::invalid_argument: such a line is neither sent nor shown.
namespace chat_markup {

// What the player typed, as it is sent: {3} is an emoji, <2-15> the item in slot 15 of bag 2, and (1001,35,60) a
// place on map 1001. What stands for nothing stays as typed, but an item that isn't there goes.
std::string GetSendMessage(const std::string& input);
std::string ParseEmoji(const std::string& input);
std::string ParseItem(const std::string& input);
std::string ParsePosition(const std::string& input);

// Names of roles and guilds are the players' own: what looks like markup there is text.
std::string PlainName(const std::string& name);

// A notice's parameter begins with its kind (ChatParamType): "1,9,Bob" is a role's name.
std::string GetParamValue(const std::string& param);
// The text of the notice's row, in which {1} is the first of the parameters that "#" separates.
std::string ParseNotice(const LuaTable& cfg, const std::string& param);
// Its parameters stand in the text itself: "It is {5,7} o'clock".
std::string ParseSpecialNotice(const std::string& text);

// Links of notices run an entry of the scripts. Nobody may type one: a line that holds one loses all its markup.
std::string WithoutScriptLinks(const std::string& line);

}  // namespace chat_markup
