#pragma once
#include <cstdint>
#include <string>

#include "engine/interface/text.h"

// Rolls a number from its old value to the new one.
class NumberScroll : public engine::Component {
public:
    enum ScrollType { Count, PetBit };

    engine::Ref<engine::Text> TextShow;  // its object's own one unless it is set
    float ScrollTime = 0.5f;             // seconds
    ScrollType Type = Count;             // kept for those who author it

    std::int64_t Value() const { return mValue; }
    void SetValue(std::int64_t value) { SetValue(value, true); }
    // A new roll begins at the latest target, wherever the last one was.
    void SetValue(std::int64_t value, bool ani);

    void OnWake() override;
    void OnTick() override;

    static void Describe(engine::Class<NumberScroll>& c);

protected:
    virtual std::string TextOf(std::int64_t value) const;

private:
    void Show(std::int64_t value);
    float Duration() const;

    std::int64_t mValue = 0, mOldValue = 0, mShowValue = 0;
    float mScrollCount = 0;  // seconds left
};

// Of combat power, as the scripts write it.
class NumberScrollPower : public NumberScroll {
public:
    static std::string GetPowerText(double v);

    static void Describe(engine::Class<NumberScrollPower>& c);

protected:
    std::string TextOf(std::int64_t value) const override { return GetPowerText(double(value)); }
};
