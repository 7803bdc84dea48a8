#pragma once
#include <algorithm>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "core/event_parameter.h"
#include "engine/objects/object.h"

// What the modules over the scene share: they show pooled elements, and some let things wait for their turn.

// What an event carries, also one that scripts fire; null when it is something else.
template <class T>
T* Carried(EventArg event) {
    using As = engine::Convert<T*>;
    const bool fits = event && As::Match(event->objParameter) == engine::Fit::Exact;
    return fits ? As::From(event->objParameter) : nullptr;
}

// A copy of the template below the root; null without one of them.
engine::SceneObject* NewHudElement(const std::string& path, engine::Node* root);

enum class Hides { ByScale, ByActive };  // the object stays active, or not

// The elements of one template. Those that aren't shown cost nothing.
template <class T>
class HudPool {
public:
    HudPool(std::string path, Hides hides) : path_(std::move(path)), hides_(hides) {}

    const std::vector<engine::Ref<T>>& Shown() const { return shown_; }  // in the order of arrival
    std::size_t Free() const { return free_.size(); }

    // The one that was given back last, else a copy below the root, in its middle; null without root or template.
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

    // Goes through all that are shown: who answers false has ended and goes back. `ended` hears of it afterwards.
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

// The base of what lies in such a pool.
class HudElement : public engine::Component {
public:
    static constexpr int Order = 500;  // what projects onto the interface comes after the cameras
    static constexpr bool kTemplatesLackIt = false;
};

// Lets things wait until the last one was shown an interval ago, in real time.
template <class T>
class PacedQueue {
public:
    explicit PacedQueue(double interval) : interval_(interval) {}

    void Add(T item) { waiting_.push_back(std::move(item)); }
    void Clear() { waiting_.clear(); }
    std::deque<T>& Waiting() { return waiting_; }
    std::optional<T> Next(double now) {  // at most one a frame
        if (waiting_.empty() || now - last_ < interval_) return std::nullopt;
        last_ = now;
        std::optional<T> next = std::move(waiting_.front());
        waiting_.pop_front();
        return next;
    }

private:
    double interval_, last_ = 0;
    std::deque<T> waiting_;
};
