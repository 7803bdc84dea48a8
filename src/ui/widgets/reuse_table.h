#pragma once
#include <algorithm>
#include <optional>
#include <set>
#include <vector>

#include "engine/interface/widgets.h"
#include "engine/objects/object.h"

// Shows a long list with few cells: a cell that scrolls out of view at one end is reused for another entry at the
// other end. The component is on the content of the scroll view.
class ReuseTable : public engine::Component {
public:
    // Before the view, which then finds the list in its new length.
    static constexpr int Order = engine::ScrollView::Order - 1;
    using UpdateItemDelegate =
        engine::Delegate<void(int index, engine::RectNode* item)>;  // fills the cell `item` with the entry `index`
    enum ScrollDirection : int { Horizontal, Vertical };

    engine::Ref<engine::SceneObject> m_ItemTemplate;  // hidden; not in the content, which is cleared on wake
    engine::Ref<engine::ScrollView> m_ScrollView;
    ScrollDirection m_Direction = Horizontal;
    float m_Space = 0;      // margin before the first line and after the last one
    int m_BasicNumber = 1;  // cells in each line; less than 1 counts as 1
    engine::Vec2 m_CellSize{50, 50};

    void AddItemUpdateListener(const UpdateItemDelegate& listener) { OnItemUpdate.Add(listener); }
    void RemoveItemUpdateListener(const UpdateItemDelegate& listener) { OnItemUpdate.Remove(listener); }

    int Count() const { return m_Count; }
    void SetCount(int count);  // shows the list from its first entry
    void RefreshAllItem();
    void UpdateItem(int index);  // fills the entry's cell again, if it has one now
    // If a listener throws, the cell is hidden until it can be filled, because it still shows another entry.
    void UpdateItem(int index, engine::RectNode* item);
    engine::RectNode* GetItem(int index) const;  // null when the entry has no cell now
    void SetNormalized(float normalized);        // scrolls along the list: 1 is the top, 0 the left end

    void OnWake() override;
    void OnLateTick() override;
    void OnScrollViewChanged(engine::Vec2 v);

    static void Describe(engine::Class<ReuseTable>& c);

private:
    int PerLine() const { return std::max(m_BasicNumber, 1); }
    bool IsVertical() const { return m_Direction == Vertical; }
    // Returns the height of a size in a vertical list, else its width.
    float Along(engine::Vec2 size) const { return IsVertical() ? size.y : size.x; }
    engine::RectNode& Content() const { return *node()->AsRect(); }
    engine::Vec3 GetPosition(int index) const;
    int GetCurStartIndex() const;
    void MakeCells();
    void ShowFromStart();
    void FitContent();
    void OnScroll();
    void Place(int begin, int end);  // a range of cells
    void Fill(int begin, int end);

    engine::DelegateList<int, engine::RectNode*> OnItemUpdate;
    std::vector<engine::Ref<engine::RectNode>> m_CellItems;  // in the order in which they are seen
    int m_Count = 0;
    int m_FirstIndex = 0;  // index of the entry in the first cell
    float m_CurNormalized = 0;
    float viewLength_ = 0;  // to which the content was fitted
    std::set<const engine::RectNode*> unfilled_;
    bool hasCells_ = false;
    int layouts_ = 0;  // number of calls of `SetCount`
};

// Scrolls a view to a position at once, and again in the next two frames, when the content has its final size.
class ScrollUtil : public engine::Component {
public:
    static void SetNormalized(engine::ScrollView& rect, float h, float v) { Scroll(rect, h, v); }
    static void SetHorizontalNormalized(engine::ScrollView& rect, float h) { Scroll(rect, h, {}); }
    static void SetVerticalNormalized(engine::ScrollView& rect, float v) { Scroll(rect, {}, v); }

    void OnTick() override;

    static void Describe(engine::Class<ScrollUtil>& c);

private:
    static void Scroll(engine::ScrollView& rect, std::optional<float> h, std::optional<float> v);
    void Apply();

    engine::Ref<engine::ScrollView> _target;
    std::optional<float> _horizontal, _vertical;  // empty: that axis stays free
    int _count = 0;                               // frames since the last call
};

// Clips an effect inside a scroll view: sets the visible area in the effect's materials, again whenever the view
// has moved or changed its size, for example while its panel pops up, and when a pooled item with this effect is
// used in another list or outside of one.
class VRN_EffectScrollRect : public engine::ListEffect {
public:
    void OnLateTick() override;

    static void Describe(engine::Class<VRN_EffectScrollRect>& c);

private:
    static constexpr engine::Vec4 kEverywhere{-1e9f, -1e9f, 1e9f, 1e9f};
    engine::Vec4 edges_ = kEverywhere;  // of the area that the materials have: left, bottom, right, top
};

// Obsolete: it only logs a warning. Templates of panels still contain it.
class TaskCheckScrollBar : public engine::Component {
public:
    void SetLightState(int questType);

    static void Describe(engine::Class<TaskCheckScrollBar>& c);
};
