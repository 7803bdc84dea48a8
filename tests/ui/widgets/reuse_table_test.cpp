#include "ui/widgets/reuse_table.h"

#include "engine/interface/stage.h"
#include "engine/objects/class.h"
#include "engine/show/renderer.h"
#include "kit/panel_world.h"
#include "ui/widgets/toggle_text.h"
#include "ui/widgets/ui_event_listener.h"

using engine::RectNode;
using engine::SceneObject;
using engine::Vec2;

namespace {

// Lists in a view of 300 x 200 units, with three cells in each line.
struct ReuseTables : OnStage<PanelWorld> {
    ReuseTable* NewTable(ReuseTable::ScrollDirection direction = ReuseTable::Vertical) {
        SceneObject* view = Element("view", root, {300, 200});
        SceneObject* item = Element("item", view, {100, 50});
        item->SetActive(false);
        item->node()->SetLocalScale(engine::Vec3(2));  // cells have their normal size all the same
        for (auto set : {&RectNode::SetAnchorMin, &RectNode::SetAnchorMax, &RectNode::SetPivot})
            (item->node()->AsRect()->*set)({0, 1});
        SceneObject* content = Element("content", view, {300, 200});
        RectNode& rect = *content->node()->AsRect();
        for (auto set : {&RectNode::SetAnchorMin, &RectNode::SetAnchorMax, &RectNode::SetPivot})
            (rect.*set)({0, 1});
        rect.SetAnchoredPosition(Vec2(0));
        NewCell(content->node());  // an example cell from the editor, which the list removes
        auto* scroll = view->Add<engine::ScrollView>();
        scroll->viewport = view->node()->AsRect();
        scroll->content = &rect;
        content->SetActive(false);
        auto* made = content->Add<ReuseTable>();
        made->m_ScrollView = scroll;
        made->m_ItemTemplate = item;
        made->m_Direction = direction;
        made->m_BasicNumber = 3;
        made->m_CellSize = {100, 50};
        made->m_Space = 10;
        made->AddItemUpdateListener([this](int index, RectNode* item) { OnFill(index, item); });
        return made;
    }
    static void NewCell(engine::Node* parent) { engine::NewObject("old", std::make_unique<RectNode>(), parent); }
    void OnFill(int index, RectNode* item) {
        item->Owner()->name = engine::ToText(index);
        filled += engine::ToText(index) + " ";
        if (onFill) onFill(index);
    }
    std::string Filled() { return std::exchange(filled, {}); }
    static std::string Range(int first, int last) {
        std::string all;
        for (int i = first; i <= last; ++i) all += engine::ToText(i) + " ";
        return all;
    }
    static RectNode& Content(ReuseTable* table) { return *table->node()->AsRect(); }
    // Checks that each visible cell shows the entry that belongs to its position.
    static void Check(ReuseTable* table, int shown) {
        int count = 0;
        for (const auto& cell : Content(table).Children()) {
            if (!cell->Owner()->ActiveSelf()) continue;
            ++count;
            const Vec2 at = cell->AsRect()->anchoredPosition();
            const int index = int((-at.y - 10) / 50) * 3 + int(at.x / 100);
            EXPECT_EQ(cell->Owner()->name, engine::ToText(index));
            EXPECT_EQ(table->GetItem(index), cell->AsRect());
            EXPECT_EQ(cell->localScale(), engine::Vec3(1));
        }
        EXPECT_EQ(count, shown);
    }

    std::string filled;
    std::function<void(int)> onFill;
};

TEST_F(ReuseTables, HaveAtLeastOneCellInEachLine) {
    ReuseTable* table = NewTable();
    table->m_BasicNumber = 0;
    table->node()->Owner()->SetActive(true);
    table->SetCount(4);
    EXPECT_EQ(Filled(), Range(0, 3));
    EXPECT_EQ(table->GetItem(3)->anchoredPosition(), Vec2(0, -160));

    ReuseTable* single = NewTable();
    single->SetCount(1);
    single->object()->SetActive(true);
    EXPECT_EQ(Filled(), "0 ");
}

TEST_F(ReuseTables, ReuseCellsWhileScrolling) {
    ReuseTable* table = NewTable();
    table->SetCount(20);
    EXPECT_EQ(Filled(), "") << "the list hasn't woken yet";
    table->object()->SetActive(true);
    EXPECT_EQ(Filled(), Range(0, 17));
    EXPECT_EQ(Content(table).ChildCount(), 18u);
    EXPECT_EQ(Content(table).size().y, 370);
    EXPECT_EQ(table->GetItem(7)->anchoredPosition(), Vec2(100, -110));
    EXPECT_FALSE(table->m_ScrollView->horizontal);
    Step(0.1);
    EXPECT_EQ(Filled(), "");

    const auto scrollTo = [&](float y) {
        Content(table).SetAnchoredPosition({0, y});
        Step();
    };
    scrollTo(130);
    EXPECT_EQ(Filled(), "18 19 ");
    Check(table, 14);
    scrollTo(145);
    EXPECT_TRUE(table->GetItem(6)) << "its lower edge is still visible";
    EXPECT_EQ(table->GetItem(5), nullptr);
    EXPECT_EQ(table->GetItem(20), nullptr);
    table->UpdateItem(5);
    table->UpdateItem(19);
    table->RefreshAllItem();
    EXPECT_EQ(Filled(), "19 " + Range(6, 19));
    scrollTo(0);
    EXPECT_EQ(Filled(), Range(0, 5));
    Check(table, 18);

    table->SetCount(4);
    EXPECT_EQ(Filled(), "0 1 2 3 ");
    EXPECT_EQ(Content(table).size().y, 200);
    Check(table, 4);
    table->SetCount(0);
    Step();
    scrollTo(30);
    EXPECT_EQ(Filled(), "");
    Check(table, 0);
}

TEST_F(ReuseTables, CheckBoxesMakeNoSoundWhileTheListScrolls) {
    ReuseTable* table = NewTable();
    table->m_ItemTemplate->Add<ToggleText>();
    table->SetCount(20);
    table->object()->SetActive(true);
    Step(0.1);
    int filled = 0, loud = 0;
    onFill = [&](int index) { ++filled, loud += table->GetItem(index)->Get<ToggleText>()->bClickSound; };
    Content(table).SetAnchoredPosition({0, 130});
    Step(0.1);
    EXPECT_EQ(filled, 2);
    EXPECT_EQ(loud, 0);
    table->UpdateItem(19);  // after a tap on a button, for example
    EXPECT_EQ(loud, 1);
}

// The player types a price and scrolls on, with the finger on the field.
TEST_F(ReuseTables, TypedTextBelongsToTheEntryWhereItWasTyped) {
    ReuseTable* table = NewTable();
    table->m_ItemTemplate->Add<engine::InputField>();
    const auto prices = std::make_shared<std::map<int, std::string>>();
    onFill = [prices, table](int index) {
        auto* field = table->GetItem(index)->Get<engine::InputField>();
        field->onEndEdit.Clear();
        field->SetText((*prices)[index]);
        field->onEndEdit.Add([prices, index](const std::string& text) { (*prices)[index] = text; });
    };
    table->object()->SetActive(true);
    table->SetCount(60);
    Step(0.1);
    const auto middle = [&](int index) {
        return Vec2(camera->WorldToScreen(table->GetItem(index)->ToWorld({50, -25, 0})));
    };
    Tap(middle(4));
    engine::Input::FeedText("5");
    Step();
    const Vec2 at = middle(4);
    Touch(engine::TouchPhase::Began, at);
    for (const float up : {100, 200, 300}) Touch(engine::TouchPhase::Moved, at + Vec2(0, up));
    Touch(engine::TouchPhase::Ended, at + Vec2(0, 300));
    Step(3);
    EXPECT_FALSE(table->GetItem(4));
    engine::Input::FeedText("7");
    Step();
    std::erase_if(*prices, [](const auto& price) { return price.second.empty(); });
    EXPECT_EQ(*prices, (std::map<int, std::string>{{4, "5"}}));

    // The entry disappears.
    Content(table).SetAnchoredPosition({0, 0});
    Step(0.1);
    table->GetItem(4)->Get<engine::InputField>()->BeginEdit();
    table->SetCount(2);
    EXPECT_FALSE(engine::InputField::Edited());
    table->SetCount(60);

    // The script fills the list again after each entry.
    onFill = [table](int index) {
        auto* field = table->GetItem(index)->Get<engine::InputField>();
        field->onEndEdit.Clear();
        field->onEndEdit.Add([table](const std::string&) { table->SetCount(30); });
    };
    table->SetCount(60);
    Step(0.1);
    table->GetItem(4)->Get<engine::InputField>()->BeginEdit();
    Content(table).SetAnchoredPosition({0, 400});
    Step();
    EXPECT_EQ(table->Count(), 30);
    Step(0.1);
    Check(table, 18);
}

TEST_F(ReuseTables, FillTheRightCellsAfterAJumpOrANewCount) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    Check(table, 0);  // no empty cells while a panel waits for its data
    table->SetCount(10000);
    Step(0.1);
    Filled();
    table->SetNormalized(0);
    Step(0.1);
    EXPECT_EQ(Filled(), Range(9990, 9999));
    Check(table, 10);
    EXPECT_EQ(Content(table).ChildCount(), 18u);
    EXPECT_EQ(table->m_ScrollView->Get<ScrollUtil>(), nullptr);

    table->SetCount(5);  // much shorter than the position to which the list was scrolled
    EXPECT_EQ(Filled(), Range(0, 4));
    EXPECT_EQ(Content(table).anchoredPosition(), Vec2(0));
    Step(0.1);
    EXPECT_EQ(Filled(), "");
    Check(table, 5);
}

// When a phone is unfolded, for example.
TEST_F(ReuseTables, FitTheirViewWhenItsSizeChanges) {
    ReuseTable* table = NewTable();
    RectNode& view = *table->m_ScrollView->viewport;
    view.SetSize({300, 800});
    table->object()->SetActive(true);
    table->SetCount(3);
    Step();
    view.SetSize({300, 200});
    Step(0.1);
    EXPECT_EQ(Content(table).size().y, 200) << "there is nothing to scroll";

    table->SetCount(60);
    Step(0.1);
    Content(table).SetAnchoredPosition({0, 820});  // the last entry
    Step();
    view.SetSize({300, 400});
    Step();
    EXPECT_EQ(Content(table).anchoredPosition(), Vec2(0, 620));
    EXPECT_TRUE(table->GetItem(36)) << "the first entry in the view";
    view.SetSize({300, 200});
    Step();
    EXPECT_EQ(Content(table).anchoredPosition(), Vec2(0, 820)) << "a list at its end stays there";
}

// A chat, for example, does this for each new message.
TEST_F(ReuseTables, CanBeFilledAgainAtTheirEnd) {
    struct Chat : engine::Component {
        void OnTick() override {
            table->SetCount(60);
            table->SetNormalized(0);
            SetEnabled(false);
        }
        ReuseTable* table = nullptr;
    };
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    auto* chat = engine::NewObject("chat")->Add<Chat>();
    chat->table = table;
    for (const int message : {1, 2}) {
        SCOPED_TRACE(message);
        chat->SetEnabled(true);
        for (const double seconds : {0.02, 0.1}) {  // the player never sees older entries
            Step(seconds);
            EXPECT_TRUE(table->GetItem(59));
            Check(table, 12);
        }
    }
}

TEST_F(ReuseTables, ScrollAlongBothAxes) {
    engine::ScrollView& view = *NewTable()->m_ScrollView;
    view.content->SetSize({900, 600});
    ScrollUtil::SetHorizontalNormalized(view, 1);
    ScrollUtil::SetVerticalNormalized(view, 0);
    Step(0.1);
    EXPECT_EQ(view.horizontalPosition(), 1);
    EXPECT_EQ(view.verticalPosition(), 0);
}

// A chat's script fills the list of each tab and scrolls it to the latest message, before the player opens the
// tab.
TEST_F(ReuseTables, AppearWhereTheScriptHasScrolledThem) {
    for (const bool byTable : {true, false}) {
        SCOPED_TRACE(byTable);
        ReuseTable* table = NewTable();
        SceneObject* tab = table->m_ScrollView->object();
        tab->SetActive(false);
        table->object()->SetActive(true);
        for (const int opening : {1, 2}) {
            SCOPED_TRACE(opening);
            tab->SetActive(false);
            table->SetCount(60);
            byTable ? table->SetNormalized(0) : ScrollUtil::SetVerticalNormalized(*table->m_ScrollView, 0);
            Step(0.1);
            tab->SetActive(true);
            Step(0.1);
            EXPECT_TRUE(table->GetItem(59));
        }
    }
    ReuseTable* table = NewTable();
    SceneObject* tab = table->m_ScrollView->object();
    tab->SetActive(false);
    table->object()->SetActive(true);
    table->SetCount(60);
    table->SetNormalized(0);
    table->SetCount(40);  // begins again with the first entry
    tab->SetActive(true);
    Step(0.1);
    EXPECT_TRUE(table->GetItem(0));
}

// The player flings a list and taps on another tab, which shows other entries in it.
TEST_F(ReuseTables, StandStillWhenTheyAreFilledAgain) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    table->SetCount(600);
    Step(0.1);
    for (const float y : {150, 200, 250, 300})
        Touch(y > 150 ? engine::TouchPhase::Moved : engine::TouchPhase::Began, {500, y});
    Touch(engine::TouchPhase::Ended, {500, 300});
    Step(0.1);
    const float flung = Content(table).anchoredPosition().y;
    Step(0.1);
    EXPECT_GT(Content(table).anchoredPosition().y, flung);
    table->SetCount(500);
    Step(1);
    EXPECT_EQ(Content(table).anchoredPosition().y, 0);
}

TEST_F(ReuseTables, FillAViewThatHasGrown) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    table->SetCount(60);
    Step(0.1);
    table->m_ScrollView->SetVerticalPosition(0);
    Step();
    Filled();
    table->m_ScrollView->viewport->SetSize({300, 600});
    Step();
    for (int index = 24; index < 60; ++index) EXPECT_TRUE(table->GetItem(index)) << index;
    Check(table, 36);
    table->m_ScrollView->SetVerticalPosition(1);
    Step();
    Check(table, 42);
    table->m_ScrollView->viewport->SetSize({300, 200});
    Step();
    EXPECT_EQ(Content(table).ChildCount(), 42u) << "the cells are kept for the next time";

    table->m_ScrollView->viewport->SetSize({300, 900});
    table->SetCount(60);  // in the same frame, for example when a panel opens
    Step();
    Check(table, 60);
}

TEST_F(ReuseTables, FillTheViewWhenTheirContentIsScaled) {
    ReuseTable* table = NewTable();
    Content(table).SetLocalScale(engine::Vec3(0.5f));
    table->object()->SetActive(true);
    table->SetCount(60);
    Step(0.1);
    EXPECT_TRUE(table->GetItem(23)) << "the last entry in the view";
    table->m_ScrollView->SetVerticalPosition(0);
    Step();
    for (const int index : {36, 59}) EXPECT_TRUE(table->GetItem(index)) << index;
}

TEST_F(ReuseTables, AllowAListenerToSetTheCount) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    table->SetCount(60);
    Step(0.1);
    Filled();
    onFill = [&](int index) {
        if (index == 19) table->SetCount(30);
    };
    Content(table).SetAnchoredPosition({0, 130});
    Step(0.1);
    EXPECT_EQ(Filled(), "18 19 " + Range(0, 17));
    Check(table, 18);
}

TEST_F(ReuseTables, CanBeHorizontal) {
    ReuseTable* table = NewTable(ReuseTable::Horizontal);
    table->object()->SetActive(true);
    table->SetCount(100);
    EXPECT_EQ(Filled(), Range(0, 14));
    EXPECT_EQ(Content(table).size(), Vec2(34 * 100 + 20, 200));
    EXPECT_EQ(table->GetItem(7)->anchoredPosition(), Vec2(210, -50));
    EXPECT_FALSE(table->m_ScrollView->vertical);
    Step(0.1);
    Content(table).SetAnchoredPosition({-215, 0});
    Step();
    EXPECT_EQ(Filled(), Range(15, 20));
    EXPECT_EQ(table->GetItem(0), nullptr);
    table->SetNormalized(1);
    Step(0.1);
    EXPECT_TRUE(table->GetItem(99));
}

TEST_F(ReuseTables, CanBeFilledByScripts) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    ShipScript(R"(function Show(list, names)
        list:AddItemUpdateListener(function(index, item) item.object.name = names[index] end)
        list.Count = #names
    end)");
    ScriptFn<void(ReuseTable*, std::vector<std::string>)>("Show")(table, {"Ann", "Bob"});
    EXPECT_EQ(table->GetItem(1)->Owner()->name, "Bob");
}

TEST_F(ReuseTables, EffectsAreClippedToTheirView) {
    SceneObject* view = Element("view", root, {300, 200});
    view->Add<engine::ScrollView>();
    SceneObject* effect = engine::NewObject("effect", view->node());
    auto* renderer = engine::NewObject("flame", effect->node())->Add<engine::ParticleRenderer>();
    const auto shared = std::make_shared<engine::Material>();
    renderer->materials = {shared};
    effect->Add<VRN_EffectScrollRect>();
    Step();
    const auto corners = view->node()->AsRect()->WorldCorners();
    const std::pair<const char*, float> edges[] = {
        {"_MinX", corners[0].x}, {"_MinY", corners[0].y}, {"_MaxX", corners[2].x}, {"_MaxY", corners[2].y}};
    for (const auto& [name, edge] : edges) EXPECT_EQ(renderer->OwnMaterial()->GetFloat(name), edge) << name;
    EXPECT_FALSE(shared->Has("_MinX"));
    view->node()->SetLocalScale(engine::Vec3(0.5f));  // while its panel pops up
    Step();
    EXPECT_EQ(renderer->OwnMaterial()->GetFloat("_MinX"), view->node()->AsRect()->WorldCorners()[0].x);

    // The item with this effect is used in another panel, in a list and then outside of one.
    SceneObject* other = Element("other", root, {100, 100});
    other->Add<engine::ScrollView>();
    effect->node()->SetParent(other->node());
    Step();
    EXPECT_EQ(renderer->OwnMaterial()->GetFloat("_MinX"), other->node()->AsRect()->WorldCorners()[0].x);
    effect->node()->SetParent(root->node());
    Step();
    EXPECT_LT(renderer->OwnMaterial()->GetFloat("_MinX"), -1e6f);
}

TEST_F(ReuseTables, AFingerHoldsTheListWhenItsCellGetsAnotherEntry) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    table->SetCount(60);
    Step(0.1);
    std::string taken;
    for (const auto& cell : Content(table).Children()) {
        UIEventListener* listener = UIEventListener::Get(*cell->Owner());
        const auto take = [&taken](SceneObject* taker, const auto&...) { taken = taker->name; };
        listener->onDragBegin = UIEventListener::PointerEventDelegate(take);
        listener->onPointerClick = UIEventListener::VoidDelegate(take);
    }
    for (const bool isRefilled : {false, true})
        for (const float way : {0, 40}) {  // a tap and a drag
            Content(table).SetAnchoredPosition({0, 220});
            Step();
            Touch(engine::TouchPhase::Began, {500, 190});
            if (isRefilled) table->SetCount(59);  // returns to the start, where the same cell is under the finger
            Touch(engine::TouchPhase::Moved, {500, 190 + way});
            Touch(engine::TouchPhase::Ended, {500, 190 + way});
            EXPECT_EQ(std::exchange(taken, {}), isRefilled ? "" : "19") << way;
        }
}

// The player drags an item out of the bag. Another one is picked up meanwhile, or the list scrolls.
TEST_F(ReuseTables, AnItemIsDraggedOnWhenItsCellGetsAnotherEntry) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    table->SetCount(60);
    Step(0.1);
    std::string told;
    const auto tell = [&told](const char* what) {
        return UIEventListener::VoidDelegate([&told, what](SceneObject*) { told += what; });
    };
    for (const auto& cell : Content(table).Children()) {
        UIEventListener* item = UIEventListener::Get(*cell->Owner());
        item->onPointerUp = tell("up "), item->onDragOut = tell("end ");
        item->onDragBegin =
            UIEventListener::PointerEventDelegate([&told](SceneObject*, const auto&) { told += "begin "; });
    }
    UIEventListener::Get(*Element("slot", root, {40, 40}, {-220, 0}))->onDrop =
        UIEventListener::PointerEventDelegate([&told](SceneObject*, const auto& drop) {
            told += "drop:" + (drop->pressed ? drop->pressed->name : "") + " ";
        });
    const auto drag = [&](const std::function<void()>& change) {
        Content(table).SetAnchoredPosition({0, 220});
        Step();
        Touch(engine::TouchPhase::Began, {500, 190});
        Touch(engine::TouchPhase::Moved, {460, 190});
        change();
        Step();
        told += "| ";
        Touch(engine::TouchPhase::Moved, {60, 250});
        Touch(engine::TouchPhase::Ended, {60, 250});
        return std::exchange(told, {});
    };
    EXPECT_EQ(drag([] {}), "begin | up drop:19 end ");
    EXPECT_EQ(drag([&] { table->SetCount(61); }), "begin up | drop: end ");
    EXPECT_EQ(drag([&] { Content(table).SetAnchoredPosition({0, 600}); }), "begin up | drop: end ");
}

TEST_F(ReuseTables, ACellThatCantBeFilledIsHidden) {
    ReuseTable* table = NewTable();
    table->object()->SetActive(true);
    table->SetCount(20);
    Step(0.1);
    Filled();
    onFill = [](int index) {
        if (index == 19) throw std::runtime_error("no such entry");
    };
    ExpectErrors(1);
    Content(table).SetAnchoredPosition({0, 130});
    Step();
    EXPECT_EQ(Filled(), "18 19 ");
    Check(table, 13);
    onFill = {};
    table->UpdateItem(19);
    Check(table, 14);
}

}  // namespace
