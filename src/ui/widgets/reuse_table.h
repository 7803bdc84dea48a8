#pragma once
#include <set>
#include <vector>

#include "engine/interface/widgets.h"
#include "engine/objects/object.h"

// A long list with few cells: those that leave the view at one end come back at the other with other entries. It
// lies on the content of its scroll view.
class ReuseTable : public engine::Component {
public:
    using UpdateItemDelegate =
        engine::Delegate<void(int index, engine::RectNode* item)>;  // fill it with the entry
    enum ScrollDirection : int { Horizontal, Vertical };

    engine::Ref<engine::SceneObject> m_ItemTemplate;  // a hidden part of the panel, beside the content
    engine::Ref<engine::ScrollView> m_ScrollView;
    ScrollDirection m_Direction = Horizontal;
    float m_Space = 0;      // before the first line and after the last
    int m_BasicNumber = 1;  // cells in each line
    engine::Vec2 m_CellSize{50, 50};

    void AddItemUpdateListener(const UpdateItemDelegate& listener) { OnItemUpdate.Add(listener); }
    void RemoveItemUpdateListener(const UpdateItemDelegate& listener) { OnItemUpdate.Remove(listener); }

    int Count() const { return m_Count; }
    void SetCount(int count);  // begins anew at the first entry
    void RefreshAllItem();
    void UpdateItem(int index);  // unless it is out of sight
    // A cell that can't be filled is hidden until it can: it still holds another entry.
    void UpdateItem(int index, engine::RectNode* item);
    engine::RectNode* GetItem(int index) const;  // null when it is out of sight
    void SetNormalized(float normalized);        // along the list: 1 is the top, 0 the left

    void OnWake() override;
    void OnScrollViewChanged(engine::Vec2 v);

    static void Describe(engine::Class<ReuseTable>& c);

private:
    bool IsVertical() const { return m_Direction == Vertical; }
    // The length of a size along the list.
    float Along(engine::Vec2 size) const { return IsVertical() ? size.y : size.x; }
    engine::RectNode& Content() const { return *node()->AsRect(); }
    engine::Vec3 GetPosition(int index) const;
    int GetCurStartIndex() const;
    void MakeCells();
    void FitContent();
    void OnScroll();
    void Place(int begin, int end);  // cells
    void Fill(int begin, int end);

    engine::DelegateList<int, engine::RectNode*> OnItemUpdate;
    std::vector<engine::Ref<engine::RectNode>> m_CellItems;  // in the order in which they are seen
    int m_Count = 0;
    int m_FirstIndex = 0;  // the entry of the first cell
    float m_CurNormalized = 0;
    std::set<const engine::RectNode*> unfilled_;
    bool hasCells_ = false;
    int layouts_ = 0;  // so far
};

// Puts a scroll view somewhere and keeps it there for two frames, in which its content finds its size.
class ScrollUtil : public engine::Component {
public:
    static void SetNormalized(engine::ScrollView& rect, float h, float v);
    static void SetHorizontalNormalized(engine::ScrollView& rect, float h) {
        SetNormalized(rect, h, rect.verticalPosition());
    }
    static void SetVerticalNormalized(engine::ScrollView& rect, float v) {
        SetNormalized(rect, rect.horizontalPosition(), v);
    }

    void OnTick() override;

    static void Describe(engine::Class<ScrollUtil>& c);

private:
    engine::Ref<engine::ScrollView> _target;
    float _horizontal = 0, _vertical = 0;
    int _count = 0;  // frames so far
};

// Tells the materials of an effect inside a scroll view where they may be seen.
class VRN_EffectScrollRect : public engine::Component {
public:
    engine::Ref<engine::ScrollView> m_ScrollRect;  // the one around it

    void OnBegin() override;

    static void Describe(engine::Class<VRN_EffectScrollRect>& c);
};

// Panels still carry it.
class TaskCheckScrollBar : public engine::Component {
public:
    void SetLightState(int questType);

    static void Describe(engine::Class<TaskCheckScrollBar>& c);
};
