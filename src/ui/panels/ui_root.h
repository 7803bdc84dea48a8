#pragma once
#include <optional>
#include <string>

#include "engine/objects/object.h"

// A canvas for what floats over the scene: bars, texts, drops. It is made from its template on first use, draws
// with the interface's camera and outlives scenes:
//
//     UiRoot flyRoot{"UI/Templates/FlyText/FlyTextRoot", 502};
//     if (engine::Node* root = flyRoot.Get()) …
class UiRoot {
public:
    // Without an order it keeps its template's; without a name it is called like its template.
    explicit UiRoot(std::string path, std::optional<int> sortingOrder = {}, std::string name = {})
        : path_(std::move(path)), name_(std::move(name)), sortingOrder_(sortingOrder) {}

    engine::Node* Get();  // null while there is no template

private:
    std::string path_, name_;
    std::optional<int> sortingOrder_;
    engine::Ref<engine::SceneObject> object_;
};
