// Somebody plays the sample game in a real browser.
#include "client/browser.h"

#include <unistd.h>

#include "client/fingers.h"
#include "engine/interface/widgets.h"
#include "engine/screen/screen.h"
#include "engine/services/device.h"
#include "engine/show/camera.h"
#include "engine/show/renderer.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "sound/sound_mgr.h"

using engine::Json;
using engine::Vec2;

namespace {

class InTheBrowser : public Fingers {
protected:
    static constexpr int kWidth = 960, kHeight = 540;
    // Several processes test browsers side by side. A page looks for its client at the same port again.
    const std::string place = engine::Format("127.0.0.1:{0}", 20000 + getpid() % 10000);

    void SetUp() override {
        Fingers::SetUp();
        browser = std::make_unique<Browser>(engine::Screen::Open(place), kWidth, kHeight);
        ASSERT_TRUE(
            Soon("typeof page == 'object' && page.scene.pieces.size > 50 && page.interface.drawn.length > 5"));
        height = browser->Evaluate("innerHeight").As<int>();
        ASSERT_TRUE(Until([&] { return engine::Device().screenHeight == height; }, 60));
    }
    void TearDown() override {
        if (browser)
            for (const std::string& error : browser->Errors()) ADD_FAILURE() << error;
        browser.reset();
        engine::Screen::Close();
        Fingers::TearDown();
        engine::Device() = {};
    }

    // The game runs as fast as the browser here, because both wait for each other.
    void Run(double dt) override {
        Play::Run(dt);
        if (browser) std::this_thread::sleep_for(std::chrono::duration<double>(dt / 4));
    }
    bool Soon(const std::string& script) {
        return Until([&] { return browser->Evaluate(script).As<bool>(); }, 60);
    }
    bool SoonSays(const std::string& line) {
        return Soon(
            "[...page.interface.elements.values()].some(({look}) => "
            "(look.lines || []).some(({runs}) => runs.some(({text}) => text == '" +
            line + "')))");
    }
    static engine::InputField& ChatField() {
        return *MainPanelMgr::Instance()
                    ->GetPanel("UIMain")
                    ->node()
                    ->Child("ChatInfoHolder/Say")
                    ->Get<engine::InputField>();
    }
    bool SoonTyped(const std::string& text) {
        return Until([&] { return engine::InputField::Edited() && ChatField().text() == text; }, 10);
    }
    Vec2 InWindow(Vec2 screen) const { return {screen.x, float(height) - screen.y}; }

    void Mouse(const char* type, Vec2 at, bool pressed = false) {
        browser->Call("Input.dispatchMouseEvent", {{"type", type},
                                                   {"x", double(at.x)},
                                                   {"y", double(at.y)},
                                                   {"button", "left"},
                                                   {"clickCount", 1},
                                                   {"buttons", pressed ? 1 : 0}});
        Wait(0.2);
    }
    void Click(Vec2 screen) {
        Mouse("mouseMoved", InWindow(screen));
        Mouse("mousePressed", InWindow(screen), true);
        Mouse("mouseReleased", InWindow(screen));
    }
    // Names the key as a browser does, for example "KeyW".
    void Key(const char* type, const char* code) {
        browser->Call("Input.dispatchKeyEvent", {{"type", type}, {"code", code}, {"key", code}});
    }
    void Press(const char* code) {
        for (const char* type : {"keyDown", "keyUp"}) Key(type, code);
    }
    void Touch(const char* type, std::initializer_list<Vec2> fingers) {
        Json::Array points;
        for (const Vec2& finger : fingers)
            points.push_back(Json::Object{
                {"x", double(InWindow(finger).x)}, {"y", double(InWindow(finger).y)}, {"id", int(points.size())}});
        browser->Call("Input.dispatchTouchEvent", {{"type", type}, {"touchPoints", std::move(points)}});
        Wait(0.2);
    }
    // The colour of the picture at a place of the window.
    engine::Color ColorAt(Vec2 screen) {
        const Vec2 at = InWindow(screen);
        const auto rgb = browser
                             ->Evaluate(engine::Format(R"((() => {
            page.scene.Draw(new Set());
            page.interface.changed = true;
            page.interface.Draw(1);
            const picture = document.createElement("canvas").getContext("2d");
            for (const canvas of document.querySelectorAll("canvas")) {
                const scale = canvas.width / innerWidth;
                picture.drawImage(canvas, {0} * scale, {1} * scale, 1, 1, 0, 0, 1, 1);
            }
            return [...picture.getImageData(0, 0, 1, 1).data];
        })())",
                                                       at.x, at.y))
                             .As<std::vector<float>>();
        return {rgb[0] / 255, rgb[1] / 255, rgb[2] / 255, 1};
    }

    // Puts each kind of effect beside the player, and a lantern into the player's hand, and waits until the page
    // has drawn them.
    void ShowEffects() {
        std::vector<engine::SceneObject*> shown;
        const auto make = [&](engine::Node* parent) {
            shown.push_back(engine::NewObject("effect", parent));
            shown.back()->node()->SetPosition(Player()->GetPosition() + engine::kUp);
            return shown.back();
        };
        make(nullptr)->Add<engine::ParticleSystem>();
        make(nullptr)->Add<engine::TrailRenderer>();
        make(nullptr)->Add<engine::LineRenderer>()->positions = {{0, 0, 0}, {0, 1, 0}};
        make(Player()->node()->DeepFindChild("DM_R_Hand"))->Add<engine::Light>();
        EXPECT_TRUE(
            Soon("['particles', 'ribbon', 'line', 'light'].every(kind => [...page.scene.pieces.values()].some("
                 "piece => piece.look.kind == kind && (kind == 'light' ? piece.look.on : piece.effect) && "
                 "piece.placed == page.scene.now))"));
        for (engine::SceneObject* object : shown) engine::Destroy(object);
    }

    // Of the materials on one surface, the last one is seen, also after another one was translucent for a moment.
    void ShowMaterialsOverEachOther() {
        engine::SceneObject* crate = engine::NewObject("crate", nullptr);
        crate->node()->SetPosition(Player()->GetPosition() + engine::Vec3(2, 0, 0));
        auto* renderer = crate->Add<engine::MeshRenderer>();
        renderer->mesh = CoreEntry::gResLoader()->Load<engine::Mesh>("Scene/Fair/crate");
        const auto paint = [&](std::size_t i, engine::Color color) {
            renderer->materials[i]->Set("_BobyColor", color);
            EXPECT_TRUE(Soon(
                engine::Format("[...page.scene.figures.shown].some(({look: {paints}}) => paints?.length == 3 && "
                               "paints[{0}].color[3] == {1})",
                               i, color.a)));
        };
        for (int i = 0; i < 3; ++i)
            renderer->materials.push_back(
                std::make_shared<engine::Material>(engine::Shader::Find("OrvekMobile/CharacterColor")));
        paint(2, {1, 0, 0, 1});
        for (const float opacity : {1.f, 0.5f, 1.f}) paint(1, {0, 0, 1, opacity});
        EXPECT_TRUE(Until(
            [&] {
                const engine::Color seen = ColorAt(OnScreen(crate->node()->position() + engine::kUp * 0.4f));
                return seen.r > 2 * (seen.g + seen.b);
            },
            10));
        engine::Destroy(crate);
    }

    // A camera above the player's, as in a cutscene, is the only one that draws the world.
    void CoverPicture() {
        engine::SceneObject* above = engine::NewObject("camera", nullptr);
        above->Add<engine::Camera>()->depth = 100;
        EXPECT_TRUE(
            Soon("page.scene.cameras.all.length > 1 && page.scene.cameras.OnScreen().length == 1 && "
                 "page.scene.cameras.Main() === page.scene.cameras.all.slice(-1)[0]"));
        engine::Destroy(above);
    }

    bool MovedElementsLookLikeNew() {
        return Soon(R"((() => {
            const shown = page.interface;
            const Draw = () => {
                shown.changed = true;
                shown.Draw(1);
                return shown.brush.Since(0).join();
            };
            const kept = Draw();
            for (const element of shown.elements.values()) element.kept = null;
            return Draw() === kept;
        })())");
    }

    // Turns a figure round, in pictures that come right after a frame and between two frames.
    bool FiguresTurnRoundAtFullSpeed() {
        return browser
            ->Evaluate(R"((() => {
            const {scene} = page, all = [...scene.pieces.values()];
            const {id, shown, to} = all.find(({figure, look}) => figure && !look.on);
            const before = to.slice(), [x, y, z, w] = to.slice(3);
            scene.MovePiece(id, [...to.slice(0, 3), -z, w, x, -y, ...to.slice(7)], 0, 1);
            scene.now -= 1;
            const Left = pictures => {
                for (let i = 0; i < pictures; ++i) scene.Advance(i % 2 ? 0.5 : 0.02, scene.now + 1 / 60, page.gameTime);
                return 1 - Math.abs([3, 4, 5, 6].reduce((sum, i) => sum + shown[i] * to[i], 0));
            };
            const isSmooth = Left(6) > 0.1, isThere = Left(8) < 0.001;
            scene.MovePiece(id, before, 0, -1);
            return isSmooth && isThere;
        })())")
            .As<bool>();
    }

    // Chromium refuses to copy some of them to the graphics card, which would stop the whole interface.
    bool DrawsPicturesWithForeignObjects() {
        browser->Evaluate(R"((async () => {
            const {ReadPicture} = await import("./files.js"), {gl} = page.interface.brush;
            const svg = "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'><foreignObject/></svg>";
            const picture = await ReadPicture(new Response(svg, {headers: {"Content-Type": "image/svg+xml"}}));
            gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
            gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
            window.isDrawn = true;
        })(), 0)");
        return Soon("'isDrawn' in window");
    }

    std::unique_ptr<Browser> browser;
    int height = kHeight;
};

TEST_F(InTheBrowser, APersonPlaysByMouseTouchAndKeyboard) {
    EXPECT_TRUE(Soon("document.title == 'Qingyun'"));
    // The window is the device's screen, and elements are drawn where the client finds them.
    EXPECT_EQ(engine::Device().screenWidth, kWidth);
    EXPECT_TRUE(Until(
        [&] {  // the health bar, beside its text, is green
            const engine::Color bar = ColorAt(Button("Role/Life/Health") - engine::Vec2(60, 0));
            return bar.g > 1.3f * bar.r;
        },
        10));
    EXPECT_TRUE(Until(
        [&] {
            const engine::Color ground = ColorAt(OnScreen(Player()->GetPosition() + engine::Vec3(2, 0, -2)));
            return ground.r + ground.g > 0.5f;
        },
        10));
    EXPECT_TRUE(SoonSays("Herbs for the elder"));

    // A long text that the player leaves in a field doesn't cover what is above the field.
    std::string blocks;
    for (int i = 0; i < 70; ++i) blocks += "█";
    ChatField().SetText(blocks);
    Wait(1);
    const Vec2 middle = Button("ChatInfoHolder/Say");
    EXPECT_LT(ColorAt(middle + Vec2(0, 50) * (float(kWidth) / 1136)).b, ColorAt(middle).b);
    ChatField().SetText("");

    ShowEffects();
    ShowMaterialsOverEachOther();
    CoverPicture();

    // Accepts a quest by mouse.
    const auto isOpen = [] { return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel"); };
    const auto elder = [] { return CoreEntry::gActorMgr()->GetActorByConfigID(3001); };
    for (int tries = 0; tries < 10 && !isOpen(); ++tries) {  // each click leads the player nearer to the elder
        Click(OnScreen(elder()->GetPosition() + engine::kUp));
        Until(isOpen, 5);
    }
    ASSERT_TRUE(isOpen()) << Lines();
    Wait(0.5);
    Click(Button("Frame/Do", "NPCCommonTkPanel"));
    EXPECT_TRUE(Until([&] { return Told("Takes a quest"); }, 10)) << Lines();
    Wait(1);

    // Runs with the joystick, by mouse.
    engine::Vec3 from = Player()->GetPosition();
    const float unit = float(kWidth) / 1136;
    const Vec2 stick(engine::Vec2(100, 130) * unit), skill = Button("Skills/Normal/Attack");
    Mouse("mousePressed", InWindow(stick), true);
    Mouse("mouseMoved", InWindow(stick - Vec2(60, 0)), true);
    Wait(1);
    Mouse("mouseReleased", InWindow(stick));
    EXPECT_GT(engine::Distance(Player()->GetPosition(), from), 1);
    // The picture stands still with the player: it doesn't repeat the last step in each frame.
    EXPECT_TRUE(
        Soon("page.scene.cameras.all.every(({view, to}) => view.position.distanceTo(to.position) < 1e-3)"));

    // The same by touch, while another finger strikes.
    from = Player()->GetPosition();
    Touch("touchStart", {stick});
    Touch("touchMove", {stick + Vec2(60, 0)});
    Wait(1);
    EXPECT_GT(engine::Distance(Player()->GetPosition(), from), 1);
    Touch("touchStart", {stick + Vec2(60, 0), skill});
    EXPECT_EQ(engine::Input::Touches().size(), 2u);
    Touch("touchEnd", {});
    EXPECT_TRUE(Until([] { return engine::Input::Touches().empty(); }, 5));

    // The keyboard steers, too. Escape closes a panel, and so does the browser's "back".
    from = Player()->GetPosition();
    Key("keyDown", "KeyA");
    Wait(1);
    Key("keyUp", "KeyA");
    EXPECT_GT(engine::Distance(Player()->GetPosition(), from), 1);
    const auto showsRole = [] { return MainPanelMgr::Instance()->IsShow("UIRole"); };
    for (const bool byKey : {true, false}) {
        Click(Button("Role"));
        ASSERT_TRUE(Until(showsRole, 10));
        if (byKey)
            Press("Escape");
        else
            browser->Evaluate("history.back()");
        EXPECT_TRUE(Until([&] { return !showsRole(); }, 10)) << byKey;
    }

    EXPECT_TRUE(MovedElementsLookLikeNew());
    EXPECT_TRUE(FiguresTurnRoundAtFullSpeed());
    EXPECT_TRUE(DrawsPicturesWithForeignObjects());

    // Types a text, of which a part is deleted again. Escape ends an entry.
    Click(Button("ChatInfoHolder/Say"));
    EXPECT_TRUE(Until([] { return engine::InputField::Edited(); }, 10));
    Press("Escape");
    EXPECT_TRUE(Until([] { return !engine::InputField::Edited(); }, 10));
    Click(Button("ChatInfoHolder/Say"));
    browser->Call("Input.insertText", {{"text", "Hello <b>üß</b> 世界!"}});
    browser->Call("Input.dispatchKeyEvent",
                  {{"type", "keyDown"}, {"key", "Backspace"}, {"windowsVirtualKeyCode", 8}});
    EXPECT_TRUE(SoonTyped("Hello <b>üß</b> 世界"));
    // Whatever is too long for a message of the page is cut off.
    browser->Call("Input.insertText", {{"text", std::string(70000, '!')}});
    EXPECT_TRUE(Until([] { return engine::InputField::Edited()->text().ends_with("!!!"); }, 10));

    // A phone's keyboard makes the window lower. The game keeps its size, and the field stays in sight.
    browser->Call("Emulation.setTouchEmulationEnabled", {{"enabled", true}});
    for (const int left : {height, 200}) {
        browser->Call("Emulation.setDeviceMetricsOverride",
                      {{"width", kWidth}, {"height", left}, {"deviceScaleFactor", 1}, {"mobile", true}});
        Wait(0.5);
    }
    EXPECT_TRUE(
        Soon("innerHeight == 200 && page.input.typing.input.getBoundingClientRect().bottom <= innerHeight"));
    Wait(0.5);
    EXPECT_EQ(engine::Device().screenHeight, height);
    // A tap ends the typing, which closes the keyboard, but the button gets the whole tap.
    Touch("touchStart", {Button("ChatInfoHolder/Send") + Vec2(0, height - 200)});
    Wait(0.5);
    Touch("touchEnd", {});
    EXPECT_TRUE(SoonSays("Say something"));

    // On a phone that changes its network, nothing gets through any more, but the old connection stays open.
    browser->Evaluate("(lost = page.connection.socket).onmessage = null, lost.send = () => {}, 0");
    EXPECT_TRUE(Soon("page.connection.socket !== lost && page.arrived > 0"));

    // The page says that the client has ended, and goes on with the next one. It loads itself again only for a
    // newer client: while a client ends again and again, the files might not arrive.
    for (const char* loaded : {"true", "document.documentElement.dataset.version = 1"}) {
        engine::Screen::Close();
        EXPECT_TRUE(kit::WaitFor(
            [&] { return browser->Evaluate("document.body.classList.contains('ended')").As<bool>(); }));
        browser->Evaluate(engine::Format("page.arrived = 0, window.isOld = {0}", loaded));
        engine::Screen::Open(place);
        EXPECT_TRUE(Soon("typeof page == 'object' && page.arrived > 0"));
        EXPECT_EQ(browser->Evaluate("'isOld' in window").As<bool>(), loaded == std::string_view("true"));
    }
}

// Players on slow networks see what they have typed, and not what the client has heard of it.
TEST_F(InTheBrowser, WordsAreComposedOverASlowNetwork) {
    browser->Evaluate(R"(for (const [owner, name] of [[page.connection, "Send"], [page.connection, "onFrame"]]) {
        const pass = owner[name].bind(owner);
        owner[name] = message => setTimeout(() => pass(message), 700);
    }
    // As in Firefox, the end of an entry is at once reported as the end of a composition.
    const {typing} = page.input, end = typing.End;
    typing.End = () => { end.call(typing); typing.input.dispatchEvent(new Event("compositionend")); })");
    const auto say = [&](const std::string& text) {  // as a phone's keyboard does, with a pause in the middle
        for (std::size_t length = 1; length <= text.size(); ++length) {
            browser->Call("Input.imeSetComposition", {{"text", text.substr(0, length)},
                                                      {"selectionStart", int(length)},
                                                      {"selectionEnd", int(length)}});
            Wait(length == text.size() / 2 ? 8 : 0.3);
        }
        browser->Call("Input.insertText", {{"text", text + " "}});
    };
    Click(Button("ChatInfoHolder/Say"));
    say("hello");
    say("you");
    EXPECT_TRUE(SoonTyped("hello you "));
    Wait(8);
    Click(Button("ChatInfoHolder/Send"));
    Click(Button("ChatInfoHolder/Say"));
    say("again");
    EXPECT_TRUE(SoonTyped("again ")) << ChatField().text();
}

TEST_F(InTheBrowser, AFightIsHeardUntilSoundsAreSwitchedOff) {
    CoreEntry::SetMusicToggle(false);
    Click({kWidth / 2, 20});  // browsers are silent before the first touch
    ASSERT_TRUE(Soon("page.sounds.context?.state == 'running'"));
    browser->Evaluate(R"((() => {
        const ear = new AnalyserNode(page.sounds.context, {fftSize: 32768}), heard = new Float32Array(32768);
        page.sounds.output.connect(ear);
        window.Loudness = () => (ear.getFloatTimeDomainData(heard), Math.max(...heard.map(Math.abs)));
    })())");
    const auto loudness = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));  // sounds last as long as in the game
        return browser->Evaluate("Loudness()").As<float>();
    };
    Player()->MoveToPos({44, 0, 58}, true);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    EXPECT_TRUE(Until([] { return Player()->curActorState() == AS_ATTACK; }, 60)) << Lines();
    EXPECT_TRUE(Until([&] { return loudness() > 0.05f; }, 30));
    SoundMgr::SetSounds(false);
    EXPECT_TRUE(Until([&] { return loudness() == 0; }, 30));
    for (int i = 0; i < 5; ++i, Wait(1)) EXPECT_EQ(loudness(), 0);
}

}  // namespace
