#pragma once
#include <string>

// Numbers in Chinese words.
struct VRN_NumGetString {
    static std::string NumGetStr(double Num);  // up to 13 digits and two decimals
    // Digit by digit; with `Dw` each one gets the unit of its place.
    static std::string LowercaseGetCap(const std::string& NumStr, bool Dw);
    static std::string Reversion_Str(const std::string& Rstr);
};
