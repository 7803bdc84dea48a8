#pragma once
#include <algorithm>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "core/event_parameter.h"
#include "engine/objects/object.h"

// Used by the modules that draw over the scene (bars, texts, drops): pools of elements, and a queue for elements
// that are shown one after the other.

// Returns the object that an event carries in `objParameter`, also when a script fired the event. Null when it is
// of another type.
template <class T>
T* Carried(EventArg event) {
    using As = engine::Convert<T*>;
    const bool fits = event && As::Match(event->objParameter) == engine::Fit::Exact;
    return fits ? As::From(event->objParameter) : nullptr;
}

// Creates a copy of the template below the root; null when one of them is missing.
engine::SceneObject* NewHudElement(const std::string& path, engine::Node* root);

enum class Hides { ByScale, ByActive };  // an element gets the scale 0, or its object is deactivated

// A pool of the elements made from one template. Hidden elements aren't updated.
template <class T>
class HudPool {
public:
    HudPool(std::string path, Hides hides) : path_(std::move(path)), hides_(hides) {}

    const std::vector<engine::Ref<T>>& Shown() const { return shown_; }  // in the order in which they were shown
    std::size_t Free() const { return free_.size(); }

    // Shows an element at the root's origin: the one that was recycled last, else a new copy of the template.
    // Returns null when a copy can't be made, because the root, the template or its component `T` is missing.
    T* Take(engine::Node* root) {
        T* element = nullptr;
        while (!element && !free_.empty()) {
            element = free_.back().Get();
            free_.pop_back();
        }
        if (!element && !(element = Make(root))) return nullptr;
        shown_.push_back(element);
        element->node()->SetLocalPosition(engine::Vec3(0));
        Show(*element, true);
        return element;
    }

    void Recycle(T* element) {
        const auto at = std::ranges::find(shown_, element, &engine::Ref<T>::Get);
        if (!element || at == shown_.end()) return;
        shown_.erase(at);
        Show(*element, false);
        free_.push_back(element);
    }
    void RecycleAll() {
        while (!shown_.empty()) {
            if (T* last = shown_.back().Get())
                Recycle(last);
            else
                shown_.pop_back();
        }
    }

    // Calls `step` for each shown element. When it returns false, the element goes back to the pool, and `ended`
    // is called for it.
    template <class Step, class Ended>
    void Update(Step&& step, Ended&& ended) {
        for (std::size_t i = 0; i < shown_.size();) {
            T* element = shown_[i].Get();
            if (!element) {
                shown_.erase(shown_.begin() + std::ptrdiff_t(i));
            } else if (step(*element)) {
                ++i;
            } else {
                Recycle(element);
                ended(*element);
            }
        }
    }
    template <class Step>
    void Update(Step&& step) {
        Update(step, [](T&) {});
    }

private:
    T* Make(engine::Node* root) {
        engine::SceneObject* copy = NewHudElement(path_, root);
        if (!copy) return nullptr;
        T* element = copy->Get<T>();
        if constexpr (T::kTemplatesLackIt)
            if (!element) element = copy->Add<T>();
        if (!element) engine::Destroy(copy);
        return element;
    }
    void Show(T& element, bool shown) {
        if (hides_ == Hides::ByActive) return element.object()->SetActive(shown);
        element.node()->SetLocalScale(engine::Vec3(shown ? 1.0f : 0.0f));
        element.SetEnabled(shown);
    }

    std::string path_;
    Hides hides_;
    std::vector<engine::Ref<T>> shown_, free_;
};

// The base of elements in a `HudPool`.
class HudElement : public engine::Component {
public:
    static constexpr int Order = 500;  // ticks after the cameras, because elements follow points of the scene
    static constexpr bool kTemplatesLackIt = false;
};

// A queue that returns one item per interval (seconds of real time). When more than five items wait, it returns
// them faster, so that the last ones aren't late. When more than twenty wait, it drops the oldest.
template <class T>
class PacedQueue {
public:
    explicit PacedQueue(double interval) : interval_(interval) {}

    void Add(T item) {
        if (waiting_.empty()) gap_ = interval_;
        waiting_.push_back(std::move(item));
        if (waiting_.size() > 20) waiting_.pop_front();
        gap_ = std::min(gap_, 5 * interval_ / double(waiting_.size()));
    }
    void Clear() { waiting_.clear(); }
    std::optional<T> Next(double now) {  // empty until the interval is over
        if (waiting_.empty() || now - last_ < gap_) return std::nullopt;
        last_ = now;
        std::optional<T> next = std::move(waiting_.front());
        waiting_.pop_front();
        return next;
    }

private:
    double interval_, gap_ = 0, last_ = 0;
    std::deque<T> waiting_;
};
