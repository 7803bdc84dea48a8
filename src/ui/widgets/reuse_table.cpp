#include "ui/widgets/reuse_table.h"

#include <algorithm>

#include "core/log_mgr.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/show/renderer.h"
#include "ui/widgets/toggle_text.h"

using engine::RectNode;
using engine::Vec2;
using engine::Vec3;

// ---- ReuseTable

// Converts a size in the scroll view to the units of the list's content, which may be scaled.
static Vec2 InContent(const RectNode& content, Vec2 size) {
    constexpr float kSmallest = 0.1f;  // a content that grows from a point would need endless cells
    return size / glm::max(glm::abs(Vec2(content.localScale())), kSmallest);
}

void ReuseTable::OnWake() {
    UiUtil::ClearAllChildImmediate(*node());
    m_ScrollView->horizontal = !IsVertical();
    m_ScrollView->vertical = IsVertical();
    m_ScrollView->onValueChanged.Add({this, &ReuseTable::OnScrollViewChanged});
    MakeCells();
    // A panel's script may set the count, and scroll the list, before this component wakes. `ScrollUtil` scrolls
    // it in the next frames.
    if (m_Count != 0) ShowFromStart();
}

void ReuseTable::MakeCells() {
    constexpr int kSpareLines = 2;
    const Vec2 view = InContent(Content(), m_ScrollView->viewport->size());
    const int lines = engine::TruncToInt(Along(view) / Along(m_CellSize)) + kSpareLines;
    for (int i = int(m_CellItems.size()); i < PerLine() * lines; ++i) {
        engine::SceneObject* cell = engine::Instantiate(m_ItemTemplate.Get(), {.parent = node(), .active = false});
        cell->node()->SetLocalScale(Vec3(1));
        m_CellItems.push_back(cell->node()->AsRect());
    }
    hasCells_ = true;
}

void ReuseTable::SetCount(int count) {
    m_Count = count;
    m_FirstIndex = 0;
    ++layouts_;
    m_CurNormalized = IsVertical() ? 1 : 0;
    SetNormalized(m_CurNormalized);
    if (hasCells_) ShowFromStart();
}

void ReuseTable::ShowFromStart() {
    MakeCells();  // the view may have grown in this frame
    FitContent();
    // Back to the first entry at once: a longer list may have been scrolled beyond its new end.
    const Vec2 scrolled = m_ScrollView->scrolled();
    m_ScrollView->ScrollTo(IsVertical() ? Vec2(scrolled.x, 0) : Vec2(0, scrolled.y));
    Place(0, int(m_CellItems.size()));
    RefreshAllItem();
}

void ReuseTable::FitContent() {
    viewLength_ = Along(InContent(Content(), m_ScrollView->viewport->size()));
    const auto lines = (std::int64_t(m_Count) + PerLine() - 1) / PerLine();
    const float length = std::max(float(lines) * Along(m_CellSize) + 2 * m_Space, viewLength_);
    RectNode& content = Content();
    const Vec2 size = content.size();
    content.SetSize(IsVertical() ? Vec2(size.x, length) : Vec2(length, size.y));
    m_ScrollView->KeepPosition();
}

// The view changes its size when a phone is unfolded, for example.
void ReuseTable::OnLateTick() {
    if (!hasCells_ || viewLength_ == Along(InContent(Content(), m_ScrollView->viewport->size()))) return;
    FitContent();
    OnScroll();
    const int before = int(m_CellItems.size());
    MakeCells();
    Place(before, int(m_CellItems.size()));
    Fill(before, int(m_CellItems.size()));
}

Vec3 ReuseTable::GetPosition(int index) const {
    const auto line = float(index / PerLine()), place = float(index % PerLine());
    return IsVertical() ? Vec3(m_CellSize.x * place, -(m_Space + m_CellSize.y * line), 0)
                        : Vec3(m_Space + m_CellSize.x * line, -m_CellSize.y * place, 0);
}

void ReuseTable::SetNormalized(float normalized) {
    if (IsVertical())
        ScrollUtil::SetVerticalNormalized(*m_ScrollView, normalized);
    else
        ScrollUtil::SetHorizontalNormalized(*m_ScrollView, normalized);
}

void ReuseTable::OnScrollViewChanged(Vec2 v) {
    constexpr float kSmallestMove = 0.00001f;
    const float now = engine::Clamp01(Along(v));
    if (m_Count < 1 || std::abs(m_CurNormalized - now) <= kSmallestMove) return;
    m_CurNormalized = now;
    OnScroll();
}

int ReuseTable::GetCurStartIndex() const {
    if (m_Count < 1) return 0;
    const float scrolled = Along(InContent(Content(), m_ScrollView->scrolled()));
    const int line = engine::TruncToInt((scrolled - m_Space) / Along(m_CellSize));
    return int(std::clamp(std::int64_t(line) * PerLine(), std::int64_t(0), std::int64_t(m_Count) - 1));
}

void ReuseTable::OnScroll() {
    const int cells = int(m_CellItems.size()), moved = GetCurStartIndex() - m_FirstIndex;
    m_FirstIndex += moved;
    if (moved > 0) {
        const int count = std::min(moved, cells);
        std::rotate(m_CellItems.begin(), m_CellItems.begin() + count, m_CellItems.end());
        Place(cells - count, cells);
        Fill(cells - count, cells);
    } else if (moved < 0) {
        const int count = std::min(-moved, cells);
        std::rotate(m_CellItems.begin(), m_CellItems.end() - count, m_CellItems.end());
        Place(0, count);
        Fill(0, count);
    }
}

void ReuseTable::Place(int begin, int end) {
    for (int i = begin; i < end; ++i) {
        RectNode& cell = *m_CellItems[std::size_t(i)];
        // A finger on the cell, and a text that the player is typing, belong to the old entry.
        if (cell.anchoredPosition3D() != GetPosition(m_FirstIndex + i)) engine::LetGo(*cell.Owner());
        cell.SetAnchoredPosition3D(GetPosition(m_FirstIndex + i));  // the end of typing may have set a new count
        cell.Owner()->SetActive(m_FirstIndex + i < m_Count);
        for (const auto& toggle : cell.Owner()->AllBelow<ToggleText>())
            toggle->MuteForNow();  // it shows another entry
        unfilled_.erase(&cell);
    }
}

// Stops when a listener calls `SetCount`, because that has already filled all cells.
void ReuseTable::Fill(int begin, int end) {
    const int layout = layouts_;
    for (int i = begin; i < end && m_FirstIndex + i < m_Count && layout == layouts_; ++i)
        UpdateItem(m_FirstIndex + i, m_CellItems[std::size_t(i)].Get());
}

void ReuseTable::RefreshAllItem() { Fill(0, int(m_CellItems.size())); }

void ReuseTable::UpdateItem(int index) {
    if (RectNode* item = GetItem(index)) UpdateItem(index, item);
}

void ReuseTable::UpdateItem(int index, RectNode* item) {
    const engine::Ref<RectNode> cell = item;
    if (item && unfilled_.erase(item)) item->Owner()->SetActive(true);
    const bool filled = engine::Guard("filling a cell of a list", [&] { OnItemUpdate(index, item); });
    if (filled || !cell) return;
    unfilled_.insert(item);
    cell->Owner()->SetActive(false);
}

RectNode* ReuseTable::GetItem(int index) const {
    const std::int64_t cell = std::int64_t(index) - m_FirstIndex;
    const bool isShown = cell >= 0 && cell < std::int64_t(m_CellItems.size()) && index < m_Count;
    return isShown ? m_CellItems[std::size_t(cell)].Get() : nullptr;
}

// ---- ScrollUtil

void ScrollUtil::Scroll(engine::ScrollView& rect, std::optional<float> h, std::optional<float> v) {
    auto* util = rect.object()->GetOrAdd<ScrollUtil>();
    util->_target = &rect;
    if (h) util->_horizontal = h;
    if (v) util->_vertical = v;
    util->_count = 0;
    util->Apply();
}

void ScrollUtil::Apply() {
    if (!_target) return;
    if (_horizontal) _target->SetHorizontalPosition(*_horizontal);
    if (_vertical) _target->SetVerticalPosition(*_vertical);
}

void ScrollUtil::OnTick() {
    Apply();
    if (++_count > 1) engine::DestroyNow(this);  // at once, so that the next `SetNormalized` adds a new one
}

// ---- components inside scroll views

void VRN_EffectScrollRect::OnLateTick() {
    const auto* list = object()->GetAbove<engine::ScrollView>();
    engine::Vec4 edges = kEverywhere;
    if (const RectNode* view = list ? list->node()->AsRect() : nullptr) {
        const auto corners = view->WorldCorners();
        edges = {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
    }
    if (std::exchange(edges_, edges) == edges) return;
    for (const auto& renderer : object()->AllBelow<engine::Renderer>())
        if (const auto material = renderer->OwnMaterial()) {
            material->Set("_MinX", edges.x);
            material->Set("_MinY", edges.y);
            material->Set("_MaxX", edges.z);
            material->Set("_MaxY", edges.w);
        }
}

void TaskCheckScrollBar::SetLightState(int) { LogMgr::WarningLog("TaskCheckScrollBar.SetLightState 已废弃"); }
