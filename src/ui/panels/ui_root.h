#pragma once
#include <optional>
#include <string>

#include "engine/objects/object.h"

// A canvas for elements that float over the scene: bars, texts, drops. It is created from its template on first
// use, is drawn by the interface's camera and survives scene changes:
//
//     UiRoot flyRoot{"UI/Templates/FlyText/FlyTextRoot", 502};
//     if (engine::Node* root = flyRoot.Get()) …
class UiRoot {
public:
    // By default the canvas keeps the sorting order and the name of its template.
    explicit UiRoot(std::string path, std::optional<int> sortingOrder = {}, std::string name = {})
        : path_(std::move(path)), name_(std::move(name)), sortingOrder_(sortingOrder) {}

    engine::Node* Get();  // null while the template can't be loaded

private:
    std::string path_, name_;
    std::optional<int> sortingOrder_;
    engine::Ref<engine::SceneObject> object_;
};
