#include "script/num_get_string.h"

#include <charconv>
#include <cmath>
#include <stdexcept>
#include <string_view>

#include "engine/services/text.h"
#include "engine/services/unicode.h"

namespace {

constexpr std::string_view Ls_ShZ[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九", "十"};
constexpr std::size_t kPlaces = 13;
// The mix of ordinary units (十, 百) and formal ones (拾, 佰) is intended: the game's texts are written like this.
constexpr std::string_view Ls_DW_Zh[kPlaces] = {"",   "十", "百", "仟", "万", "拾", "佰",
                                                "仟", "亿", "拾", "佰", "仟", "万"};
constexpr std::string_view Num_DW[kPlaces] = {"",   "拾", "佰", "仟", "万", "拾", "佰",
                                              "仟", "亿", "拾", "佰", "仟", "万"};

int DigitOf(char c) {
    if (c < '0' || c > '9') throw std::invalid_argument("not a digit");
    return c - '0';
}

std::string WithUnits(std::string_view digits, const std::string_view (&units)[kPlaces]) {
    if (digits.size() > kPlaces) throw std::out_of_range("too many digits");
    // 亿 has its unit also when its digits are 0. 万 then has none, as in 一亿.
    const bool tenThousands =
        digits.size() <= 8 || digits.substr(digits.size() - 8, 4).find_first_not_of('0') != std::string_view::npos;
    std::string words;
    int below = 0;
    for (std::size_t place = 0; place < digits.size(); ++place) {
        int digit = DigitOf(digits[digits.size() - 1 - place]);
        std::string piece;
        if (digit != 0)
            piece.append(Ls_ShZ[digit]).append(units[place]);
        else if (place == 0 || place == 8 || (place == 4 && tenThousands))
            piece = units[place];
        else if (place != 4 && below != 0)
            piece = Ls_ShZ[0];
        words.insert(0, piece);
        below = digit;
    }
    return words;
}

}  // namespace

std::string VRN_NumGetString::NumGetStr(double Num) {
    double number = std::nearbyint(Num * 100) / 100;
    if (number < 0) return "不转换欠条";
    if (!(number <= 9999999999999.99)) return "很难想象谁会有这么多钱！";
    if (number == 0) return "零";

    char buffer[32];
    auto end = std::to_chars(buffer, std::end(buffer), number, std::chars_format::fixed, 2).ptr;
    std::string_view text(buffer, std::size_t(end - buffer));
    std::string_view whole = text.substr(0, text.size() - 3), decimals = text.substr(text.size() - 2);

    std::string words;
    if (number >= 1) {
        words = WithUnits(whole, Ls_DW_Zh);
        if (words.starts_with("一十")) words.erase(0, std::string_view("一").size());
    }
    if (decimals == "00") return words;
    if (decimals[0] != '0' || number >= 1) words += Ls_ShZ[DigitOf(decimals[0])];
    if (decimals[1] != '0') words += Ls_ShZ[DigitOf(decimals[1])];
    return words;
}

std::string VRN_NumGetString::LowercaseGetCap(const std::string& NumStr, bool Dw) {
    try {
        if (Dw) return WithUnits(NumStr, Num_DW);
        std::string words;
        for (char c : NumStr) words += Ls_ShZ[DigitOf(c)];
        return words;
    } catch (const std::logic_error& error) {
        return std::string("转换错误！") + error.what();
    }
}

std::string VRN_NumGetString::Reversion_Str(const std::string& Rstr) {
    std::string reversed;
    for (std::size_t end = Rstr.size(); end > 0;) {
        std::size_t start = end - 1;
        while (start > 0 && !engine::BeginsCharacter(Rstr[start])) --start;
        reversed.append(Rstr, start, end - start);
        end = start;
    }
    return reversed;
}
