#pragma once
#include "engine/objects/value.h"
#include "engine/show/curve.h"

namespace engine {

// The form in which scripts and templates hold a curve.
struct SharedCurve : Shared, Curve {
    SharedCurve() = default;
    explicit SharedCurve(Curve curve) : Curve(std::move(curve)) {}
};

template <>
struct Convert<Curve> {
    static void To(Value& out, const Curve& v) { out = Value(std::make_shared<SharedCurve>(v)); }
    static Curve From(const Value& v) {
        auto shared = Convert<std::shared_ptr<SharedCurve>>::From(v);
        return shared ? static_cast<const Curve&>(*shared) : Curve();
    }
    static Fit Match(const Value& v) { return Convert<std::shared_ptr<SharedCurve>>::Match(v); }
    static std::string Name() { return "Curve"; }
};

}  // namespace engine
