/*
 * Turns chat text from one form into another. Typed text passes through three steps that replace
 * short forms of emoji, items and positions by image and link tags. Notices are templates whose
 * numbered places are filled with values, looked up by the kind that begins each parameter. Markup
 * in received parameters and names is disarmed by full-width brackets, which look alike but begin
 * no tag. Received lines keep their tags unless they hold a link of the notice kind, which only
 * the configuration of a notice may add.
 */
#include "features/social/chat_markup.h"

#include <cstdlib>
#include <optional>
#include <stdexcept>
#include <vector>

#include "actor/player_data.h"
#include "core/ui_util.h"
#include "engine/services/text.h"
#include "features/social/numbers.h"
#include "lua/script_fn.h"
#include "navigation/maps/map_mgr.h"
#include "script/bag_data_lua.h"
#include "script/config/config_data_mgr.h"

namespace chat_markup {
namespace {

using engine::Format;
using Kind = ChatParamType;
constexpr auto npos = std::string_view::npos;

// In the link formats the parameter of the link has the highest number, so it is the last argument
// of Format although it comes first in the tag.
constexpr const char* kImage = "<image name={0},2.9/>";
constexpr const char* kLink = "<href param={1}>{0}</href>";
constexpr const char* kColouredLink = "<href param={1}><color=#00FF00>{0}</color></href>";
constexpr const char* kPlace = "<href param={3}><color=#00FF00>{0}({1},{2})</color></href>";
constexpr const char* kPlainPlace = "<href param={2}><color=#00FF00>({0},{1})</color></href>";

constexpr std::size_t kLongestNotice = 10'000;  // bytes; longer texts get no further parameters

int Number(std::string_view text) {
    if (const auto number = engine::ParseInt(text)) return *number;
    // The exception ends the parsing of the whole text, so callers never get a half-finished line.
    throw std::invalid_argument("invalid number in a chat text: " + std::string(text));
}

std::string NameOf(const LuaTable& row, const char* field = "name") { return row.GetOr<std::string>(field); }

// Stops as soon as the text has `most` bytes.
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to,
                       std::size_t most = npos) {
    std::string out;
    // `out` and the rest of `text` together are the current length, so the limit covers the whole
    // result; the last value may still exceed it. The search goes on behind the inserted value, so
    // a value that contains `from` isn't replaced again. `from` must not be empty, or the search
    // would stay in place.
    for (std::size_t at = 0; out.size() + text.size() < most && (at = text.find(from)) != npos;) {
        out.append(text.substr(0, at)).append(to);
        text.remove_prefix(at + from.size());
    }
    return out.append(text);
}

// ---- typed text

// Reads a text step by step. After a step that doesn't fit, all further steps read nothing.
struct Reader {
    std::string_view text;
    std::size_t at;
    bool fits = true;

    // On a match `fits` is 1 and moves the position on by one character; otherwise the position
    // stays.
    Reader& Skip(char c) {
        fits = fits && at < text.size() && text[at] == c;
        at += fits;
        return *this;
    }
    Reader& Digits(std::string_view& digits) {
        // Digits may reach the end of the text, where the search finds nothing; the minimum then
        // gives the text's length. At least one digit is required: "12-3" read from 0 gives "12"
        // and leaves the position at 2.
        const std::size_t end = std::min(text.find_first_not_of("0123456789", at), text.size());
        fits = fits && end > at;
        if (fits) digits = text.substr(at, end - at), at = end;
        return *this;
    }
};

// Replaces each piece that begins with `open` by the text that `read` returns. Without a result the piece stays as
// it is.
template <class F>
std::string Rewrite(const std::string& input, char open, F&& read) {
    std::string out;
    std::size_t copied = 0;
    for (std::size_t at = 0; (at = input.find(open, at)) != npos;) {
        Reader reader{input, at};
        std::optional<std::string> piece = read(reader);
        // A piece that fits but has no result is stepped over as a whole. One that doesn't fit is
        // left after a single character, so that "{{5}" is still recognised at its second brace. A
        // reader that fits must have moved on, or this loop wouldn't end.
        if (reader.fits && piece) {
            out.append(input, copied, at - copied).append(*piece);
            // `copied` is the end of the input that is already in `out`. Pieces left as they are
            // don't move it, and are copied along with the text before the next replacement.
            copied = reader.at;
        }
        at = reader.fits ? reader.at : at + 1;
    }
    return out.append(input, copied);
}

// The coordinates at the end of a typed position, such as ",35,60)", and where this part begins and ends.
struct Tail {
    std::size_t begin = npos, end = npos;
    std::string_view x, y;
};
Tail FindTail(std::string_view text, std::size_t from) {
    Tail tail;
    // Tries each comma in turn. In "(1001,35,60)" the one at 5 fits and gives begin 5 and end 12.
    // In "(a,1001,35,60)" the first comma fails, since a third number follows where the
    // parenthesis should close. `x` and `y` count only if `begin` was found.
    for (std::size_t at = from; (at = text.find(',', at)) != npos; ++at) {
        Reader reader{text, at};
        if (!reader.Skip(',').Digits(tail.x).Skip(',').Digits(tail.y).Skip(')').fits) continue;
        tail.begin = at;
        tail.end = reader.at;
        break;
    }
    return tail;
}

}  // namespace

std::string PlainName(const std::string& name) { return ReplaceAll(ReplaceAll(name, "<", "＜"), ">", "＞"); }

std::string ParseEmoji(const std::string& input) {
    return Rewrite(input, '{', [](Reader& reader) -> std::optional<std::string> {
        std::string_view number;
        if (!reader.Skip('{').Digits(number).Skip('}').fits) return {};
        const std::string icon = ConfigDataMgr::Instance()->Common().GetEmoji(Number(number));
        // For an unknown number the typed text stays visible.
        if (icon.empty()) return {};
        return Format(kImage, icon);
    });
}

std::string ParseItem(const std::string& input) {
    return Rewrite(input, '<', [](Reader& reader) -> std::optional<std::string> {
        std::string_view bag, slot;
        // The first number is the bag and the second the slot: "<1-3>" asks for slot 3 of bag 1.
        if (!reader.Skip('<').Digits(bag).Skip('-').Digits(slot).Skip('>').fits) return {};
        return PlayerData::Instance()->BagDataLua().GetChatDataItemInfoString(Number(bag), Number(slot));
    });
}

std::string ParsePosition(const std::string& input) {
    const int line = MapMgr::Instance()->Line;
    // Kept between the calls below, so that a text with many parentheses isn't searched to its end
    // for each of them. It is renewed only once the reader has passed it. If no position is left,
    // `begin` is npos and no further search takes place.
    Tail tail = FindTail(input, 0);  // of the next position
    return Rewrite(input, '(', [&](Reader& reader) -> std::optional<std::string> {
        const std::size_t begin = reader.at + 1;
        if (tail.begin < begin) tail = FindTail(reader.text, begin);
        // The position begins at the last parenthesis before its coordinates: ":( (1001,35,60)" contains one, too.
        reader.fits = tail.begin != npos && reader.text.find('(', begin) > tail.begin;
        if (!reader.fits) return {};
        // Set before the map is checked: if the map isn't a number, the whole piece stays as typed
        // and reading goes on behind it.
        reader.at = tail.end;
        const auto map = engine::ParseInt(reader.text.substr(begin, tail.begin - begin));
        if (!map) return {};
        const int x = Number(tail.x), y = Number(tail.y);
        const std::string link = Format("{0},{1},{2},{3},{4},{5},{6},0", int(Kind::CHAT_PARAM_MAP_POS), line, *map,
                                        x, y, 0, UiUtil::GetNowTimeStamp());
        return Format(kPlace, ConfigDataMgr::Instance()->Map().GetMapName(*map), x, y, link);
    });
}

// Emoji come first: their "<image" tags don't look like "<1-3>", so the item step leaves them
// alone. Positions come last, so no other step reads their links.
std::string GetSendMessage(const std::string& input) { return ParsePosition(ParseItem(ParseEmoji(input))); }

// ---- notices

namespace {

std::string ItemName(int id, const std::string& param, bool linked) {
    const LuaTable row = ConfigDataMgr::Instance()->BagItem().GetItemConfig(id);
    // An item without a row is shown by its number.
    if (!row) return engine::ToText(id);
    static constexpr const char* kPath = "Common.GetQualityColor";
    const std::string name = NameOf(row);
    const std::string shown =
        ScriptFn<std::string(std::string, int)>(kPath).Or(name, name, row.GetOr<int>("quality"));
    return linked ? Format(kLink, shown, param) : shown;
}

std::string AskScripts(const std::string& param) {
    return ScriptFn<std::string(std::string)>("Common.GetChatParamValue").Or(param, param);
}

std::string Place(const std::vector<std::string>& fields) {
    // Called only for its exception: the line number goes into the link as text, and nothing else
    // here would notice that it isn't a number.
    Number(fields[1]);
    const std::string link = Format("{0},{1},{2},{3},{4},{5},{6},0", fields[0], fields[1], fields[2], fields[3],
                                    fields[4], fields[5], UiUtil::GetNowTimeStamp());
    return Format(kPlace, ConfigDataMgr::Instance()->Map().GetMapName(Number(fields[2])), Number(fields[3]),
                  Number(fields[4]), link);
}

// The least number of fields, including the kind itself. GetParamValue checks it before it reads
// fields by index, so a new kind that reads fields[2] needs a case here; the default covers only
// fields[1].
std::size_t FieldsOf(int kind) {
    switch (kind) {
        case Kind::CHAT_PARAM_MAP_POS:
            return 6;
        case Kind::CHAT_PARAM_SENDER_NAME:
        case Kind::CHAT_PARAM_ROLE_NAME:
        case Kind::CHAT_PARAM_GUILD:
        case Kind::CHAT_PARAM_ROLE_REWAERDNAME:
        case Kind::CHAT_PARAM_POS:
            return 3;
        default:
            return 2;
    }
}

}  // namespace

std::string GetParamValue(const std::string& param) {
    const std::vector<std::string> fields = engine::Split(param, ',');
    const auto kind = engine::ParseInt(fields.front());
    // Text without a known structure is returned unchanged, so a parameter may also be plain
    // words.
    if (!kind || fields.size() < FieldsOf(*kind)) return param;
    ConfigDataMgr& config = *ConfigDataMgr::Instance();
    // Read only on demand, because in some kinds the second field needn't be a number and would
    // throw.
    const auto id = [&] { return Number(fields[1]); };
    switch (*kind) {
        case Kind::CHAT_PARAM_SENDER_NAME:
        case Kind::CHAT_PARAM_ROLE_NAME:
        case Kind::CHAT_PARAM_GUILD:
            return PlainName(fields[2]);
        case Kind::CHAT_PARAM_ROLE_REWAERDNAME:
            // The parameter lies inside the tag here, where a ">" from a name would end the tag
            // early.
            return Format(kColouredLink, PlainName(fields[2]), PlainName(param));
        case Kind::CHAT_PARAM_ITEM:
        case Kind::CHAT_PARAM_EQUIP:
            return ItemName(id(), param, *kind == Kind::CHAT_PARAM_ITEM);
        case Kind::CHAT_PARAM_MAP_POS:
            return Place(fields);
        case Kind::CHAT_PARAM_POS:
            return Format(kPlainPlace, id(), Number(fields[2]), param);
        case Kind::CHAT_PARAM_VALUE:
            return fields[1];
        case Kind::CHAT_PARAM_MONSTER:
            return NameOf(config.Actor().GetMonsterConfig(id()));
        case Kind::CHAT_PARAM_WORLD_BOSS:
            return config.Actor().GetWorldBossName(id());
        case Kind::CHAT_PARAM_MAP_ID:
            return config.Map().GetMapName(id());
        case Kind::CHAT_PARAM_SHENBING:
            return NameOf(config.BagItem().GetShenBingConfig(id()));
        case Kind::CHAT_PARAM_HORSE:
            return config.Ride().GetRideName(id());
        case Kind::CHAT_PARAM_GUILD_POS:
            return config.Guild().GetTitleName(id());
        case Kind::CHAT_PARAM_ACTIVITY:
            return config.Common().GetActivityName(id());
        case Kind::CHAT_PARAM_NEW_GROUP:
            if (const LuaTable group = config.BagItem().GetEquipGroupConfig(id())) return NameOf(group);
            return AskScripts(param);
        case Kind::CHAT_PARAM_NEIGON:
            return NameOf(config.Skill().GetNeigongConfig(id()), "Name");
        case Kind::CHAT_PARAM_EQUIP_POS:
            return PlayerData::Instance()->BagDataLua().GetEquipName(id());
        case Kind::CHAT_PARAM_PIFENG:
            return NameOf(config.BagItem().GetShieldConfig(id()));
        default:
            return AskScripts(param);
    }
}

namespace {

// Makes markup in a received parameter visible as plain text: players choose the names in it, and could send links
// that call scripts.
std::string ReceivedValue(const std::string& param) { return GetParamValue(PlainName(param)); }

bool IsNameOfPlayers(std::string_view param) {
    // Without a comma the whole parameter is read as the kind. An unreadable kind equals none of
    // the four.
    const auto kind = engine::ParseInt(param.substr(0, param.find(',')));
    return kind == Kind::CHAT_PARAM_SENDER_NAME || kind == Kind::CHAT_PARAM_ROLE_NAME ||
           kind == Kind::CHAT_PARAM_GUILD || kind == Kind::CHAT_PARAM_ROLE_REWAERDNAME;
}

}  // namespace

std::string ParseNotice(const LuaTable& cfg, const std::string& param) {
    std::string text = cfg.GetOr<std::string>("text");
    if (!param.empty()) {
        int number = 0;
        for (const std::string& part : engine::Split(param, '#')) {
            // Parameters are separated by "#" and numbered from 1: "{1} beat {2}" with "Ann#Bob"
            // becomes "Ann beat Bob".
            const std::string place = "{" + engine::ToText(++number) + "}";
            // A value may contain placeholders of later parameters, and so multiply the text each time.
            text = ReplaceAll(text, place, ReceivedValue(part), kLongestNotice);
        }
    }
    const auto link = cfg.GetOr<std::string>("link");
    // The link is added only if it has a "]" that isn't its first character. It comes from the
    // configuration and is added after the values, so a parameter can't change it.
    if (const std::size_t end = link.find(']'); end != npos && end > 0) {
        const std::string entry =
            Format("{0},{1},{2}", int(Kind::CHAT_PARAM_NOTICE), cfg.GetOr<std::string>("linkScript"),
                   cfg.GetOr<std::string>("linkParam"));
        text += Format(kColouredLink, link, entry);
    }
    return cfg.GetOr<std::string>("prefix") + text;
}

std::string ParseSpecialNotice(const std::string& text) {
    std::string out;
    std::size_t at = 0;
    bool hasNames = false;
    while (true) {
        const std::size_t open = text.find('{', at);
        const std::size_t close = open == npos ? npos : text.find('}', open);
        // Without a closing brace the rest of the text is copied as it is. An empty pair of braces
        // disappears, and "Hi {x}!" becomes "Hi x!".
        if (close == npos) break;
        out.append(text, at, open - at);
        const std::string param = text.substr(open + 1, close - open - 1);
        if (!param.empty()) out += ReceivedValue(param);
        hasNames = hasNames || IsNameOfPlayers(param);
        at = close + 1;
    }
    out.append(text, at);
    return hasNames ? WithoutScriptLinks(out) : out;  // a name may contain "}", and the rest of it would be markup
}

// ---- received lines

namespace {

// Removes the colour tags. Views do this before they look for links.
std::string WithoutColours(std::string_view text) {
    static constexpr std::string_view kOpen = "<color=#", kClose = "</color>";
    std::string out;
    std::size_t at = 0;
    while (true) {
        const std::size_t open = text.find(kOpen, at);
        const std::size_t inside = open == npos ? npos : text.find('>', open + kOpen.size());
        const std::size_t close = inside == npos ? npos : text.find(kClose, inside + 1);
        // Removes only complete pairs, and joins an opening tag with the next closing one. Of two
        // nested pairs, the outer opening tag and the inner closing tag go, while the other two
        // tags stay.
        if (close == npos) return out.append(text.substr(at));
        out.append(text.substr(at, open - at)).append(text.substr(inside + 1, close - inside - 1));
        at = close + kClose.size();
    }
}

// True when the text contains a link of a notice. Reads the link's number as leniently as views and scripts do.
bool HoldsScriptLink(const std::string& text) {
    static constexpr std::string_view kOpen = "<href param=";
    for (std::size_t at = 0; (at = text.find(kOpen, at)) != npos;) {
        at += kOpen.size();
        while (at < text.size() && (text[at] <= ' ' || text[at] > '~')) ++at;
        // strtod stops at the first character that doesn't belong to the number, so the fields
        // behind the comma don't matter. It also accepts spellings such as 1e1 for 10, which a
        // reader of plain integers would miss.
        if (std::strtod(text.c_str() + at, nullptr) == double(Kind::CHAT_PARAM_NOTICE)) return true;
    }
    return false;
}

}  // namespace

std::string WithoutScriptLinks(const std::string& line) {
    // Also check the line inside a colour tag: a panel may add one, and then other tags form pairs.
    const bool harmless = !HoldsScriptLink(WithoutColours(line)) &&
                          !HoldsScriptLink(WithoutColours("<color=#0>" + line + "</color>"));
    // All tags of the line become visible text, including its item links and images, not just the
    // link that was found.
    return harmless ? line : ReplaceAll(line, "<", "＜");
}

}  // namespace chat_markup
