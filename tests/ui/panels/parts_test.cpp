/*
 * Drives the interface panels and their parts in a simulated world: the tests build objects by
 * hand or from JSON given to ShipFile, let frames pass with Step and check what the components
 * made of it. Much of the behaviour is split between the moment a component is added or activated
 * and the next frame, so where Step stands in a test is part of what the test proves. Screen size,
 * host, CoreEntry flags and registered events are reached through static calls rather than through
 * the fixture, so a test that changes them sets them itself and, where it matters, puts them back
 * at its end.
 */
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/ui_sorting_order.h"
#include "engine/interface/input.h"
#include "engine/interface/rect_node.h"
#include "engine/objects/frame.h"
#include "engine/objects/scene.h"
#include "engine/services/device.h"
#include "engine/services/host_bridge.h"
#include "engine/show/audio.h"
#include "engine/show/renderer.h"
#include "kit/panel_world.h"
#include "ui/panels/guide_element.h"
#include "ui/panels/scene_start.h"
#include "ui/panels/screen_adapters.h"
#include "ui/panels/template_parts.h"
#include "ui/panels/ui_adapter_info.h"
#include "ui/panels/ui_event_mgr.h"
#include "ui/widgets/ui_event_listener.h"
#include "view/camera/camera_follow.h"

using engine::HostObject;
using engine::Vec2;
using engine::Vec3;

namespace {

using PanelParts = PanelWorld;

// Makes an object without a parent whose node is a RectNode, hence the cast from the type that
// node() returns. Equal anchors pin the rectangle to one point of its parent; anchors that differ
// on an axis stretch it along that axis, which the notch test relies on.
engine::RectNode* NewRect(Vec2 anchorMin, Vec2 anchorMax) {
    auto* rect =
        dynamic_cast<engine::RectNode*>(engine::NewObject("part", std::make_unique<engine::RectNode>())->node());
    rect->SetAnchorMin(anchorMin);
    rect->SetAnchorMax(anchorMax);
    return rect;
}

// The picture is 800x400 on a canvas with a reference of 1000x500. With match 0 the width is
// filled and the height becomes 500 * 1000 / 800 = 625; with match 1 the height is filled and the
// width becomes 1000 * 500 / 400 = 1250.
TEST_F(PanelParts, PicturesFillTheScreenAlsoWhenItChangesItsSize) {
    for (const float match : {0.0f, 1.0f}) {
        SCOPED_TRACE(match);
        engine::Device().SetScreenSize(1000, 500);
        auto* canvas = NewRect({}, {})->Owner()->Add<engine::Canvas>();
        canvas->SetReferenceSize({1000, 500});
        canvas->SetMatch(match);
        engine::RectNode* picture = NewRect({0.5f, 0.5f}, {0.5f, 0.5f});
        picture->SetSize({800, 400});
        // The object is inactive while the component gets its fields, so mCans and mTargetObj are
        // set by the time it is activated.
        picture->Owner()->SetActive(false);
        auto* fit = picture->Owner()->Add<VRN_ScreenMatchSize>();
        fit->mCans = canvas;
        fit->mTargetObj = picture;
        picture->Owner()->SetActive(true);
        // Read without a Step, because the size must be right as soon as SetActive returns.
        const Vec2 first = picture->size();
        EXPECT_EQ(first, match == 0 ? Vec2(1000, 625) : Vec2(1250, 500));
        // With match 0 the canvas is now 1000x800 units, and 800 * 1000 / 800 = 1000. With match 1
        // the scale is 800 / 500 = 1.6 and the canvas 625x500 units, so the width is 625 * 500 /
        // 400 = 781.25.
        engine::Device().SetScreenSize(1000, 800);
        Step();
        EXPECT_EQ(picture->size(), match == 0 ? Vec2(1000, 1000) : Vec2(781.25f, 500));
        // Going back must give the first size again. A fit that started from its own last result
        // instead of the original 800x400 would drift here.
        engine::Device().SetScreenSize(1000, 500);
        Step();
        EXPECT_EQ(picture->size(), first);
    }
}

// The host reports the notches on another thread. The widest of them is used.
TEST_F(PanelParts, KeepClearOfTheNotch) {
    engine::Device().SetScreenSize(2692, 1280);
    auto host = std::make_unique<engine::RecordingHost>();
    // The reference is taken before the pointer is moved away, so that answers can still be added
    // once the host is installed.
    engine::RecordingHost& answers = *host;
    engine::SetHost(std::move(host));
    const auto rect = [](int left, int right) {
        auto made = std::make_shared<HostObject>("Rect");
        made->fields = {{"left", left}, {"top", 0}, {"right", right}, {"bottom", 50}};
        return made;
    };
    auto rects = std::make_shared<HostObject>("List");
    // The second rectangle has its left edge beyond its right one, so its width is 80 only when
    // the sign is ignored. The third is 80 wide as well; the test expects the second, with its
    // edges kept as they were reported.
    rects->items = {rect(0, 60), rect(100, 20), rect(5, 85)};
    auto info = std::make_shared<HostObject>("NotchScreenInfo");
    info->fields = {{"hasNotch", true}, {"notchRects", rects}};
    // The thread is joined inside the answer, so the listener has surely been called before
    // InitInfo returns, and the locals captured by reference are still alive while the thread uses
    // them.
    answers.answers["getNotchInfo"] = [&](const engine::HostValues& args) -> engine::HostValue {
        auto listener = engine::HostAs<std::shared_ptr<engine::HostListener>>(args.at(1));
        std::thread([&] { listener->OnCall("onResult", {info}); }).join();
        return {};
    };
    bool usesWholeScreen = false;
    answers.answers["setDisplayInNotch"] = [&](const engine::HostValues&) -> engine::HostValue {
        usesWholeScreen = true;
        return {};
    };
    UIAdapterInfo& adapter = *UIAdapterInfo::Instance();
    adapter.InitInfo();
    EXPECT_TRUE(usesWholeScreen);
    // The listener has already been called, but on the other thread. Its result must not show
    // before the next Step brings it to the main thread.
    EXPECT_FALSE(adapter.IsHasNotch);
    Step();
    EXPECT_TRUE(adapter.IsHasNotch);
    EXPECT_EQ(adapter.Left, 100);
    EXPECT_EQ(adapter.Right, 20);

    auto* canvas = NewRect({}, {})->Owner()->Add<engine::Canvas>();
    // Expanding uses the smaller of 2692 / 1136 and 1280 / 640, which is 2, so the canvas measures
    // 1346x640 units and one unit is two pixels.
    canvas->SetReferenceSize({1136, 640});
    canvas->SetExpands(true);  // to 1346 units
    engine::RectNode* left = NewRect({0, 0}, {0, 1});
    engine::RectNode* right = NewRect({1, 0}, {1, 1});
    engine::RectNode* wide = NewRect({0, 0}, {1, 1});
    engine::RectNode* middle = NewRect({0.5f, 0}, {0.5f, 1});
    // The part named right is left out here: it gets its adapter first and its parent later, and
    // must be shifted all the same.
    for (engine::RectNode* part : {left, wide, middle}) part->SetParent(canvas->node(), false);
    // The edges are recorded before the adapters exist, as the base for the comparison below.
    const Vec2 low = wide->lowerLeft(), high = wide->upperRight();
    for (engine::RectNode* part : {left, right, wide, middle}) part->Owner()->Add<RectTransformAdapter>();
    right->SetParent(canvas->node(), false);  // as a script does with a copy of a template
    Step();
    // The notch takes |20 - 100| = 80 pixels, which are 40 units at scale 2. Parts anchored to a
    // side move inwards, the stretched part gives way at both ends, and the centred one stays
    // where it is.
    EXPECT_EQ(left->anchoredPosition(), Vec2(40, 0));
    EXPECT_EQ(right->anchoredPosition(), Vec2(-40, 0));
    EXPECT_EQ(wide->lowerLeft(), low + Vec2(40, 0));
    EXPECT_EQ(wide->upperRight(), high - Vec2(40, 0));
    EXPECT_EQ(middle->anchoredPosition(), Vec2(0));
    // The source is already shifted by 40 when it is copied. The copy must not take that for its
    // original place, or it would end up at 80.
    const engine::SceneObject* copy = engine::Instantiate(left->Owner(), {.parent = canvas->node()});
    Step();
    EXPECT_EQ(copy->node()->AsRect()->anchoredPosition(), Vec2(40, 0));
    engine::Device().SetScreenSize(1136, 640);  // the notch keeps its pixels
    Step();
    // At scale 1 the same 80 pixels are 80 units. The new shift replaces the old 40; added to it,
    // the result would be 120.
    for (const engine::RectNode* part : {left, copy->node()->AsRect()})
        EXPECT_EQ(part->anchoredPosition(), Vec2(80, 0));
    EXPECT_EQ(right->anchoredPosition(), Vec2(-80, 0));
    // The answers refer to locals of this test, so the host has to go before they do.
    engine::SetHost(nullptr);
}

// The host throws when it is asked for the instance. Nothing here catches that, so InitInfo has to
// absorb the exception and leave the adapter without a notch.
TEST_F(PanelParts, AHostWithoutTheNotchLibraryHasNoNotch) {
    auto host = std::make_unique<engine::RecordingHost>();
    host->answers["getInstance"] = [](const engine::HostValues&) -> engine::HostValue {
        throw std::runtime_error("no such class");
    };
    engine::SetHost(std::move(host));
    UIAdapterInfo::Instance()->InitInfo();
    Step();
    EXPECT_FALSE(UIAdapterInfo::Instance()->IsHasNotch);
    engine::SetHost(nullptr);
}

// TemplateLoader and ObjectInstance both fill a node with content made from a template. There is
// no Step in this test, so the content must be complete when Make or Instantiate returns.
TEST_F(PanelParts, CreateTemplatesWithinTemplates) {
    // This is the tail of a JSON object. The two templates that share it put their own opening
    // brace and name in front, and its last brace closes them.
    const std::string parts =
        R"( "components": [{"class": "MeshRenderer"}], "children": [
        {"name": "a", "components": [{"class": "VRN_UISortingOrder", "fields": {"m_Order": 5, "m_IsUI": false}}]},
        {"name": "b", "components": [{"class": "VRN_UISortingOrder", "fields": {"m_Order": 3, "m_IsUI": false}}]}]})";
    ShipFile("ui/part.sceneobject", R"({"name": "part", "active": false,)" + parts);
    ShipFile("ui/effect.sceneobject", R"({"name": "effect",)" + parts);
    // The node "own" names both a path and an object, and the checks below expect the path to win.
    // The node "second" names only an object, so it copies the inactive "badge" beside it.
    ShipFile("ui/whole.sceneobject", R"({"name": "whole", "layer": 7, "children": [
        {"name": "loader", "layer": 7, "components": [{"class": "TemplateLoader", "fields": {"m_Path": "ui/effect", "order": 100}}]},
        {"name": "own", "components": [{"class": "ObjectInstance", "fields": {
            "m_Path": "ui/part", "m_Object": {"node": "loader"}, "m_ClearChild": true, "m_Position": [1, 2, 3], "m_Scale": [2, 2, 2]}}],
         "children": [{"name": "old"}]},
        {"name": "badge", "active": false, "rect": {"pos": [9, 9]}},
        {"name": "second", "rect": {}, "components": [{"class": "ObjectInstance", "fields": {
            "m_Object": {"node": "badge"}, "m_Position": [5, 6, 0]}}]}]})");
    engine::SceneObject* whole = ResLoader::Make("ui/whole");
    auto* loader = whole->node()->Child("loader")->Get<TemplateLoader>();
    ASSERT_TRUE(loader->LoadedObject);
    // The effect has no layer of its own and takes the one of its loader.
    EXPECT_EQ(loader->LoadedObject->layer, 7);
    const auto* order = loader->LoadedObject->node()->Child("a")->Get<VRN_UISortingOrder>();
    // Orders within the template count relative to the lowest one: 3 is placed at the loader's
    // 100, so 5 becomes 100 + (5 - 3) = 102. After SetOrder(200) the same distance gives 202.
    EXPECT_EQ(order->m_Order, 102);
    loader->SetOrder(200);
    EXPECT_EQ(order->m_Order, 202);

    engine::Node* own = whole->node()->Child("own");
    // A single child shows that m_ClearChild took "old" away at once and not at the end of the
    // frame.
    ASSERT_EQ(own->ChildCount(), 1u);
    engine::SceneObject* part = own->Get<ObjectInstance>()->Instance();
    EXPECT_EQ(part, own->ChildAt(0)->Owner());
    EXPECT_EQ(part->name, "part(Clone)");
    // The template itself is inactive; its instance must not be.
    EXPECT_TRUE(part->Active());
    EXPECT_EQ(part->node()->localPosition(), Vec3(1, 2, 3));
    EXPECT_EQ(part->node()->localScale(), Vec3(2));
    EXPECT_EQ(part->node()->forward(), engine::kForward);
    const engine::Node* badge = whole->node()->Child("second/badge(Clone)");
    ASSERT_TRUE(badge);
    EXPECT_TRUE(badge->Owner()->Active());
    // The position given by the component replaces the 9, 9 of the badge.
    EXPECT_EQ(badge->AsRect()->anchoredPosition(), engine::Vec2(5, 6));

    // A copy refers to the parts that were copied with it, and creates none.
    engine::SceneObject* copy = engine::Instantiate(whole);
    for (const char* name : {"loader", "own"}) EXPECT_EQ(copy->node()->Child(name)->ChildCount(), 1u) << name;
    // The reference has to lead to the child inside the copy. Taken over unchanged, it would still
    // point into the original.
    EXPECT_EQ(copy->node()->Child("own")->Get<ObjectInstance>()->Instance(),
              copy->node()->Child("own")->ChildAt(0)->Owner());
}

// Otherwise no camera would draw them until the panel is opened again.
TEST_F(PanelParts, WhatIsAddedToAnOpenPanelIsVisible) {
    // The item lies at 9, 9 with scale 2, so that a missing reset of place or size shows. Its
    // child "glow" has a layer of its own, which must survive wherever the item is added.
    ShipFile("ui/item.sceneobject", R"({"name": "item", "rect": {"pos": [9, 9]}, "scale": [2, 2, 2], "children": [
        {"name": "icon", "rect": {}}, {"name": "glow", "layer": "effect"}]})");
    ShipFile("ui/shop.sceneobject", R"({"template": "UI/Templates/root/Panel", "children": [
        {"name": "Tab", "active": false, "rect": {}, "components": [{"class": "TemplateLoader", "fields": {"m_Path": "ui/item"}}]},
        {"name": "List", "rect": {}}]})");
    // Add creates the same item in five ways, and the indices of the result below follow the order
    // of this list.
    Start({"Shop type = 2, templatePath = 'ui/shop'"}, R"(
        function Add(source, list)
            return {SceneObject.Instantiate(source, list), UiUtil.CreatItem(source, list),
                    CommonTools.AddSubChild(list, 'ui/item'), CommonTools.AddSubChildEx(list, 'ui/item'),
                    CommonTools.TemplateLoader('ui/item', list.object, 0, false)}
        end)");
    const engine::SceneObject* source = ResLoader::Make("ui/item");
    const auto add = [&](engine::Node* parent) {
        return ScriptFn<std::vector<engine::SceneObject*>(const engine::SceneObject*, engine::Node*)>("Add")(
            source, parent);
    };
    const auto layers = [](const engine::SceneObject* item) {
        const engine::Node& node = *item->node();
        return std::vector{item->layer, node.Child("icon")->Owner()->layer, node.Child("glow")->Owner()->layer};
    };
    const int unnamed = 0, effect = engine::LayerOf("effect"), ui = engine::LayerOf("UI"),
              hidden = engine::LayerOf("outui");
    PanelBase* shop = Panels().Open("Shop");
    engine::Node* tab = shop->node()->Child("Tab");
    // Tab was inactive when the panel opened, so its content is created only now and has to take
    // the layer of the open panel by itself.
    tab->Owner()->SetActive(true);
    EXPECT_EQ(layers(tab->ChildAt(0)->Owner()), (std::vector{ui, ui, effect}));
    EXPECT_EQ(tab->ChildAt(0)->localPosition(), Vec3(0));
    const auto items = add(shop->node()->Child("List"));
    ASSERT_EQ(items.size(), 5u);
    EXPECT_EQ(items[2]->name, "item") << "scripts find it by the name in its template";
    for (const auto* item : items) {
        EXPECT_EQ(layers(item), (std::vector{ui, ui, effect}));
        EXPECT_TRUE(item->Active());
        if (item == items[0]) continue;  // a plain copy keeps its place and size
        EXPECT_EQ(item->node()->localPosition(), Vec3(0));
        EXPECT_EQ(item->node()->localScale(), Vec3(1));
    }
    ShipFile("ui/glow.sceneobject", R"({"name": "glow", "active": false, "pos": [9, 9, 9], "scale": [2, 2, 2]})");
    // This template has no rect, is inactive and is neither at the origin nor at scale 1; it must
    // still come out active and reset.
    const engine::SceneObject* glow = CommonTools::AddSubChild(items[0]->node(), "ui/glow");  // an effect
    EXPECT_TRUE(glow->Active());
    EXPECT_EQ(glow->node()->localPosition(), Vec3(0));
    EXPECT_EQ(glow->node()->localScale(), Vec3(1));
    // The object of a closed panel still exists but belongs to the hidden layer. What is added to
    // it now must take that layer too, while the effect keeps its own.
    Panels().Close("Shop");
    for (const auto* item : add(shop->node()->Child("List")))
        EXPECT_EQ(layers(item), (std::vector{hidden, hidden, effect}));
    // Outside a panel the layers stay as the template has them.
    for (const auto* item : add(engine::NewObject("map")->node()))
        EXPECT_EQ(layers(item), (std::vector{unnamed, unnamed, effect}));
}

// Scripts return the entries of a list when its panel is hidden, and take them for the next panel.
TEST_F(PanelParts, EntriesOfAHiddenPanelWorkInTheNextOne) {
    ShipFile("ui/entry.sceneobject", R"({"name": "Buy", "rect": {}, "components": [
        {"class": "Canvas"}, {"class": "Raycaster"}, {"class": "GuideElement"}]})");
    Start({"Shop type = 2", "Bag type = 2"});
    for (const char* name : {"Shop", "Bag"}) {
        PanelBase* panel = Panels().Open(name);
        // In the second round this can be the entry that the first panel gave back, so nothing of
        // its old panel may stick to it.
        engine::SceneObject* entry = CommonTools::AddSubChildEx(panel->node(), "ui/entry");
        Step(0.1);
        EXPECT_TRUE(entry->Get<engine::Raycaster>()->enabled()) << "its buttons are dead";
        EXPECT_EQ(entry->Get<GuideElement>()->Panel(), panel);
        // The panel closes while the entry is still inside, so the entry is returned in the state
        // that a hidden panel leaves it in.
        Panels().Close(name);
        CommonTools::RemoveSubChildEx(entry);
    }
}

// Otherwise the drag would take the item that the entry shows by then, perhaps in another list.
TEST_F(PanelParts, AFingerHoldsTheListWhenItsEntryReturnsToThePool) {
    ShipFile("ui/item.sceneobject", R"({"name": "item", "rect": {}, "components": [{"class": "Image"}]})");
    Start({"Bag type = 2"});
    PanelBase* bag = Panels().Open("Bag");
    engine::SceneObject* item = CommonTools::AddSubChildEx(bag->node(), "ui/item");
    std::string dragged;
    // Both the entry and its panel can take a drag, and the names collected in the string tell
    // which of them did.
    for (engine::SceneObject* object : {item, bag->object()})
        UIEventListener::Get(*object)->onDragBegin = UIEventListener::PointerEventDelegate(
            [&dragged](engine::SceneObject* taker, const auto&) { dragged += taker->name + " "; });
    Vec2 finger(engine::Device().screenWidth / 2, engine::Device().screenHeight / 2);
    engine::Input::FeedTouch(0, engine::TouchPhase::Began, finger);
    Step();
    ASSERT_TRUE(engine::IsHeld(*item->node()));
    // A text that the player types belongs to the old item, too.
    auto* field = item->Add<engine::InputField>();
    field->BeginEdit();
    ASSERT_EQ(engine::InputField::Edited(), field);
    CommonTools::RemoveSubChildEx(item);
    // The pool hands out the very same object, so comparing pointers can't tell the old entry from
    // the new one. The press and the text input must have been dropped on return.
    ASSERT_EQ(CommonTools::AddSubChildEx(bag->node(), "ui/item"), item);
    EXPECT_FALSE(engine::InputField::Edited());
    // The finger was never lifted, and this movement turns the press into a drag. Only the panel
    // may receive it, although the entry is back in its place.
    engine::Input::FeedTouch(0, engine::TouchPhase::Moved, finger + Vec2(50, 0));
    Step();
    EXPECT_EQ(dragged, "Bag ");
}

TEST_F(PanelParts, EventsReachTheHandlersThatAreRegistered) {
    using Bus = VRN_UIEventMgr;
    std::string told;
    // The loops below run over copies of these handlers, so a handler must stay recognisable after
    // being copied, both for a second registration and for its removal.
    const auto handler = [&told](const char* name) { return Bus::UIOnEvent([&told, name] { told += name; }); };
    const Bus::UIOnEvent first = handler("a"), second = handler("b"), third = handler("c");
    // It stands between other handlers when the event is sent: those after it must still run, and
    // the exception counts as one error.
    const Bus::UIOnEvent broken = [] { throw std::runtime_error("no"); };
    for (const auto& each : {first, broken, second, first, third}) Bus::RegisterEvent("EU_TEST", each);
    Bus::SendEvent("EU_TEST");
    EXPECT_EQ(std::exchange(told, {}), "abc") << "the second registration of a handler counts for nothing";
    ExpectErrors(1);
    // The second removal of the same handler finds nothing and must do no harm.
    for (const auto& each : {first, broken, first}) Bus::UnRegisterEvent("EU_TEST", each);
    Bus::SendEvent("EU_TEST");
    EXPECT_EQ(std::exchange(told, {}), "bc");
    for (const auto& each : {second, third}) Bus::UnRegisterEvent("EU_TEST", each);
    Bus::SendEvent("EU_TEST");
    EXPECT_EQ(told, "");
}

// The component has to wait for the first frame, because Get adds it before its fields are set. If
// it acted inside Get, it would miss the order, and the effect would get a Canvas as the panel
// does, since m_IsUI is still unchanged then.
TEST_F(PanelParts, SortingOrdersApplyFromTheFirstFrame) {
    engine::SceneObject* panel = engine::NewObject("panel", std::make_unique<engine::RectNode>());
    VRN_UISortingOrder::Get(*panel)->m_Order = 12;
    engine::SceneObject* effect = engine::NewObject("effect");
    auto* renderer = effect->Add<engine::MeshRenderer>();
    // The particles sit on a child, so the order must also reach renderers below the component's
    // own object.
    auto* particles = engine::NewObject("sparks", effect->node())->Add<engine::ParticleSystem>();
    auto* order = VRN_UISortingOrder::Get(*effect);
    order->m_Order = 13;
    order->m_IsUI = false;
    Step();
    EXPECT_EQ(panel->Get<engine::Canvas>()->sortingOrder, 12);
    EXPECT_TRUE(panel->Get<engine::Canvas>()->overrideSorting);
    EXPECT_EQ(renderer->sortingOrder, 13);
    EXPECT_EQ(particles->sortingOrder, 13);
    EXPECT_EQ(effect->Get<engine::Canvas>(), nullptr);
}

TEST_F(PanelParts, InterfaceScenesOpenTheirPanelsAndPlayMusic) {
    Start({"UIMain", "LoginPanel", "PanelLoadingWindow"});
    // The scene's content is built when it loads. The source doesn't play on wake, so music that
    // is heard afterwards was started by VRN_MainUIScene, which is added last.
    const auto enter = [&](const char* scene, bool music) {
        engine::RegisterScene(scene, [music] {
            engine::SceneObject* object = engine::NewObject("scene");
            if (music) {
                auto* source = object->Add<engine::AudioSource>();
                source->playOnWake = false;
                source->clip = std::make_shared<engine::AudioClip>();
            }
            object->Add<VRN_MainUIScene>();
        });
        engine::LoadScene(scene);
        Step(0.1);
    };
    enter("first", true);
    EXPECT_TRUE(CoreEntry::flags.g_CurrentSceneMusic->IsPlaying());
    // TakeStory also empties its record, so each check sees only what was opened (+) and closed
    // (-) since the one before.
    EXPECT_EQ(TakeStory(), "+LoginPanel ");
    CoreEntry::flags.bMusicToggle = false;
    enter("second", true);
    EXPECT_TRUE(CoreEntry::flags.g_CurrentSceneMusic->mute);
    EXPECT_FALSE(CoreEntry::flags.g_CurrentSceneMusic->IsPlaying());
    EXPECT_EQ(TakeStory(), "-LoginPanel +UIMain ");
    enter("cs_zc_03", false);  // the main city doesn't start the interface this way
    EXPECT_EQ(CoreEntry::flags.g_CurrentSceneMusic, nullptr);
    EXPECT_EQ(TakeStory(), "");
    // No Step follows, so the panels must change as soon as the component is added.
    engine::NewObject("loading")->Add<VRN_UILoading>();
    EXPECT_EQ(TakeStory(), "-UIMain +PanelLoadingWindow ");
    // The flags are static and not part of the fixture, so the toggle is put back.
    CoreEntry::flags.bMusicToggle = true;
}

TEST_F(PanelParts, DevelopersControlTheCameraWithKeys) {
    using engine::Input;
    using engine::Key;
    Panels().UpdateCameraControl();  // there is no camera yet
    engine::SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    camera->Add<engine::Camera>();
    auto* follow = camera->Add<CameraFollow>();
    // Each frame steps first, so that UpdateCameraControl sees the keys that were fed. The extra
    // Step after the release ends the key press before the next call begins another.
    const auto hold = [&](std::initializer_list<Key> keys, int frames) {
        for (const Key key : keys) Input::FeedKey(key, true);
        for (int i = 0; i < frames; ++i) {
            Step(0.1, 0.1);
            Panels().UpdateCameraControl();
        }
        for (const Key key : keys) Input::FeedKey(key, false);
        Step(0.1, 0.1);
    };
    hold({Key::Delete, Key::PageUp}, 20);
    EXPECT_TRUE(Panels().m_Rotate);
    EXPECT_EQ(Panels().m_RotateSpeed, 180);
    EXPECT_GT(follow->m_rotationAngle, 300);
    // Home must also end the rotation. The distance has to be exactly 2 after 30 frames of Home,
    // and exactly 50 after 100 frames of End.
    hold({Key::Home}, 30);
    EXPECT_FALSE(Panels().m_Rotate);
    EXPECT_EQ(follow->m_distance, 2);
    hold({Key::End}, 100);
    EXPECT_EQ(follow->m_distance, 50);
    hold({Key::KeypadMultiply}, 3);
    EXPECT_EQ(Panels().m_FarNearSpeed, 11);
    hold({Key::Keypad8}, 10);  // without a target the camera doesn't move
    EXPECT_EQ(follow->mLastCameraPosition, Vec3(0));
    follow->SetEnabled(false);  // when enabled, it would follow its target again
    follow->m_target = camera->node();
    camera->node()->SetRotation({1, 0, 0, 0});
    // Keypad4 and Keypad6 are held together and must cancel out in x, which leaves the movement
    // from Keypad8, about 10 in y over ten frames.
    hold({Key::Keypad4, Key::Keypad6, Key::Keypad8}, 10);
    EXPECT_EQ(follow->mLastCameraPosition.x, 0);
    EXPECT_NEAR(follow->mLastCameraPosition.y, 10, 0.01);
}

}  // namespace
