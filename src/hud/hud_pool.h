#pragma once
#include <algorithm>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/event_parameter.h"
#include "engine/objects/reuse.h"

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

// Returns a new copy of the template below the root. Uses up the last object in `free`, if there is one.
engine::SceneObject* NewHudElement(const engine::Template& source, engine::Node* root,
                                   std::vector<engine::Ref<engine::SceneObject>>& free);

// A pool of the elements made from one template.
template <class T>
class HudPool {
public:
    HudPool(std::string path) : path_(std::move(path)) {}

    const std::vector<engine::Ref<T>>& Shown() const { return shown_; }  // in the order in which they were shown
    std::size_t Free() const { return free_.size(); }

    // Shows an element at the root's origin. Returns null when the root, the template or its component `T` is
    // missing.
    T* Take(engine::Node* root) {
        auto source = source_.lock();
        if (!source) source_ = source = CoreEntry::gResLoader()->Load(path_);
        if (!source || !root) return nullptr;
        engine::SceneObject* object = NewHudElement(*source, root, free_);
        T* element = T::kTemplatesLackIt ? object->GetOrAdd<T>() : object->Get<T>();
        if (element)
            shown_.push_back(element);
        else
            engine::Destroy(object);
        return element;
    }

    void Recycle(T* element) {
        const auto at = std::ranges::find(shown_, element, &engine::Ref<T>::Get);
        if (!element || at == shown_.end()) return;
        shown_.erase(at);
        const engine::Ref<engine::SceneObject> object = element->object();
        engine::Strip(*object);
        free_.push_back(object);  // only now: a script that is called meanwhile may show the next element
    }
    void RecycleAll() {  // doesn't include elements that are shown because others end
        for (const auto& element : std::vector(shown_)) Recycle(element.Get());
    }

    // Calls `step` for each shown element. When it returns false, calls `ended` and recycles the element.
    template <class Step, class Ended>
    void Update(Step&& step, Ended&& ended) {
        for (std::size_t i = 0; i < shown_.size();) {
            T* element = shown_[i].Get();
            if (!element) {
                shown_.erase(shown_.begin() + std::ptrdiff_t(i));
            } else if (step(*element)) {
                ++i;
            } else {
                ended(*element);
                Recycle(element);
            }
        }
    }
    template <class Step>
    void Update(Step&& step) {
        Update(step, [](T&) {});
    }

private:
    std::string path_;
    std::weak_ptr<engine::Template> source_;  // null after an update of the content, which may have replaced it
    std::vector<engine::Ref<T>> shown_;
    std::vector<engine::Ref<engine::SceneObject>> free_;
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
    std::deque<T>& Waiting() { return waiting_; }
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
