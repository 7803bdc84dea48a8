#include "engine/services/text.h"

#include <charconv>
#include <cmath>

namespace engine {
namespace {

template <class T>
std::string Number(T v) {
    char buffer[64];
    auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, v);
    if constexpr (std::is_floating_point_v<T>) {
        // The shortest text of 100000 would be 1e+05; people and other programs expect plain digits.
        T size = std::fabs(v);
        if (size >= T(1e-5) && size < T(1e15))
            end = std::to_chars(buffer, buffer + sizeof buffer, v, std::chars_format::fixed).ptr;
    }
    return std::string(buffer, end);
}

template <class T>
std::optional<T> Parse(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+') && !text.substr(1).starts_with('-')) text.remove_prefix(1);
    T v{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), v);
    if (error != std::errc{} || end != text.data() + text.size()) return std::nullopt;
    if constexpr (std::is_floating_point_v<T>)
        if (!std::isfinite(v)) return std::nullopt;  // "inf" and "nan" don't count as numbers
    return v;
}

char Lower(char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; }

}  // namespace

std::string ToText(bool v) { return v ? "True" : "False"; }
std::string ToText(long long v) { return Number(v); }
std::string ToText(unsigned long long v) { return Number(v); }
std::string ToText(float v) { return Number(v); }
std::string ToText(double v) { return Number(v); }

std::string FormatList(std::string_view pattern, const std::string* args, std::size_t count) {
    std::string out;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '{') {
            std::size_t end = i + 1, index = 0;
            while (end < pattern.size() && end < i + 4 && pattern[end] >= '0' && pattern[end] <= '9')
                index = index * 10 + std::size_t(pattern[end++] - '0');
            if (end > i + 1 && end < pattern.size() && pattern[end] == '}' && index < count) {
                out += args[index];
                i = end;
                continue;
            }
        }
        out += pattern[i];
    }
    return out;
}

std::optional<int> ParseInt(std::string_view text) { return Parse<int>(text); }
std::optional<long long> ParseInt64(std::string_view text) { return Parse<long long>(text); }
std::optional<float> ParseFloat(std::string_view text) { return Parse<float>(text); }
std::optional<double> ParseDouble(std::string_view text) { return Parse<double>(text); }

std::string_view Trim(std::string_view text) {
    constexpr std::string_view kSpace = " \t\r\n\v\f";
    auto first = text.find_first_not_of(kSpace);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(kSpace) - first + 1);
}

std::string ToLower(std::string_view text) {
    std::string out(text);
    for (char& c : out) c = Lower(c);
    return out;
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> out;
    for (std::size_t from = 0;;) {
        auto to = text.find(separator, from);
        out.emplace_back(text.substr(from, to == text.npos ? to : to - from));
        if (to == text.npos) return out;
        from = to + 1;
    }
}

bool StartsWithIgnoreCase(std::string_view text, std::string_view start) {
    return text.size() >= start.size() && ToLower(text.substr(0, start.size())) == ToLower(start);
}

}  // namespace engine
