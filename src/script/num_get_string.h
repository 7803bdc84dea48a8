#pragma once
#include <string>

// Writes numbers in Chinese characters.
struct VRN_NumGetString {
    static std::string NumGetStr(double Num);  // up to 13 digits and two decimals
    // Converts each digit. With `Dw`, adds the unit of its place, such as 拾 or 佰.
    static std::string LowercaseGetCap(const std::string& NumStr, bool Dw);
    static std::string Reversion_Str(const std::string& Rstr);
};
