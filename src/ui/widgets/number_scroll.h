#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "engine/interface/text.h"

// Shows a number and counts it up or down from its old value to a new one.
class NumberScroll : public engine::Component {
public:
    enum ScrollType { Count, PetBit };

    engine::Ref<engine::Text> TextShow;  // default: the text of its own object
    float ScrollTime = 0.5f;             // seconds of counting
    ScrollType Type = Count;             // without effect; templates may set it

    std::int64_t Value() const { return mValue; }
    void SetValue(std::int64_t value) { SetValue(value, true); }
    // With `ani`, counts from the value that was set before, even if the display hasn't reached it yet.
    void SetValue(std::int64_t value, bool ani);

    void OnWake() override;
    void OnTick() override;

    static void Describe(engine::Class<NumberScroll>& c);

protected:
    virtual std::string TextOf(std::int64_t value) const;

private:
    void Show(std::int64_t value);
    float Duration() const;

    std::int64_t mValue = 0, mOldValue = 0;
    std::optional<std::int64_t> mShowValue;  // none: the text is still that of the template
    float mScrollCount = 0;                  // seconds of counting left
};

// Shows combat power, in the format of the scripts.
class NumberScrollPower : public NumberScroll {
public:
    static std::string GetPowerText(double v);

    static void Describe(engine::Class<NumberScrollPower>& c);

protected:
    std::string TextOf(std::int64_t value) const override { return GetPowerText(double(value)); }
};
