#pragma once
#include <vector>

#include "engine/interface/graphic.h"

// Components that change how an element is drawn, or where it can be touched.

// Colours an element from bottom to top. A changed colour is visible only after the element is rebuilt.
class UIGradient : public engine::MeshModifier {
public:
    engine::Color32 topColor{255, 255, 255}, bottomColor{0, 0, 0};

    void SetTopColor(const engine::Color& v) { topColor = engine::Color32(v); }
    void SetBottomColor(const engine::Color& v) { bottomColor = engine::Color32(v); }
    void ApplyGradient(std::vector<engine::UiVertex>& vertexList, int start, int end) const;
    void ModifyMesh(std::vector<engine::UiVertex>& triangles) override;

    static void Describe(engine::Class<UIGradient>& c);
};

// Leans an element to the side.
class VRN_UISlant : public engine::MeshModifier {
public:
    float Ratio = 1;  // shift to the right for each unit of height

    void ModifyMesh(std::vector<engine::UiVertex>& triangles) override;

    static void Describe(engine::Class<VRN_UISlant>& c);
};

// Draws a route: the element's picture at each point, and smaller copies of it between the points.
class MapPath : public engine::MeshModifier {
public:
    using Path = std::vector<engine::Vec2>;  // in the element's local space

    float PointSize = 20;
    float MiddleRatio = 0.8f;  // size of the dots between two points, relative to the size of a point
    float MaxGap = 30;         // greatest distance between those dots; at least 5 and the radius of a dot
    Path PointList;

    void ClearPath() { SetPath({}); }
    void SetPath(Path path);
    // Adds a square of width 2r with its centre at p. It gets the colours and the texture of `pointv`.
    static void AddPointVertex(engine::Vec2 p, float r, const std::vector<engine::UiVertex>& pointv,
                               std::vector<engine::UiVertex>& allv);
    void ModifyMesh(std::vector<engine::UiVertex>& triangles) override;

    static void Describe(engine::Class<MapPath>& c);
};

// An invisible element that takes touches inside a polygon.
class VRN_UIPolygonElement : public engine::Image {
public:
    std::vector<engine::Vec2> polygon;  // its corners in the element's local space

    bool TakesHit(engine::Vec2 screen, const engine::Camera* camera) const override;

    static void Describe(engine::Class<VRN_UIPolygonElement>& c);

protected:
    void MakeTriangles(std::vector<engine::UiVertex>&) const override {}
};
