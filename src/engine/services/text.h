#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace engine {

std::string ToText(bool v);  // "True", "False"
std::string ToText(long long v);
std::string ToText(unsigned long long v);
std::string ToText(float v);  // reads back as the same number; no exponent from 1e-5 to 1e15
std::string ToText(double v);
inline std::string ToText(std::string_view v) { return std::string(v); }
inline std::string ToText(const std::string& v) { return v; }
inline std::string ToText(const char* v) { return v ? v : ""; }
template <class T>
requires(std::is_integral_v<T> || std::is_enum_v<T>) std::string ToText(T v) {
    if constexpr (std::is_enum_v<T> || std::is_signed_v<T>)
        return ToText(static_cast<long long>(v));
    else
        return ToText(static_cast<unsigned long long>(v));
}

std::string FormatList(std::string_view pattern, const std::string* args, std::size_t count);

// Replaces the placeholders "{0}", "{1}" … by the arguments. A placeholder without an argument stays as it is.
// Without any argument the pattern is returned unchanged, because texts from outside may contain braces.
template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    if constexpr (sizeof...(Args) == 0) {
        return std::string(pattern);
    } else {
        const std::string texts[] = {ToText(args)...};
        return FormatList(pattern, texts, sizeof...(Args));
    }
}

// Parse strict decimal numbers, independent of the locale. Return nullopt unless the whole text is a number; white
// space around it is allowed.
std::optional<int> ParseInt(std::string_view text);
std::optional<long long> ParseInt64(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

std::string_view Trim(std::string_view text);
// Removes the byte-order mark that some editors write at the start of UTF-8 files.
inline std::string_view WithoutMark(std::string_view text) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    return text;
}
std::string ToLower(std::string_view text);                             // ASCII letters only
std::vector<std::string> Split(std::string_view text, char separator);  // keeps empty pieces
bool StartsWithIgnoreCase(std::string_view text, std::string_view start);

}  // namespace engine
