// What the page draws, in a real browser and without a game.
#include "client/browser.h"
#include "engine/screen/web_screen.h"

namespace {

struct Drawing : testing::Test {
    // Gives the page's script `name`.js to the expressions that the browser evaluates.
    void Import(const char* name) {
        // The browser may still show an empty page, which finds no scripts.
        const std::string import = engine::Format(
            "import('./{0}.js').then(script => window.{0} = script, () => {}), '{0}' in window", name);
        ASSERT_TRUE(kit::WaitFor([&] { return browser.Evaluate(import).As<bool>(); }));
    }

    const engine::WebScreen screen{{"127.0.0.1", 20000 + getpid() % 10000, ""},
                                   [](int, const std::string&) { return true; }};
    Browser browser{engine::Format("http://127.0.0.1:{0}/", screen.port()), 300, 200};
};

TEST_F(Drawing, FramesKeepTheSizeOfTheirCorners) {
    Import("drawing");
    // Draws a frame with white corners of 10 x 10 pixels, and returns how wide and high the first and the last one
    // are.
    browser.Evaluate(R"(void (window.CornersOf = (width, height) => {
        const Canvas = (width, height) => Object.assign(document.createElement("canvas"), {width, height}).getContext("2d");
        const frame = Canvas(40, 40), drawn = Canvas(width, height);
        frame.fillRect(0, 0, 40, 40);
        frame.fillStyle = "white";
        for (const [x, y] of [[0, 0], [30, 0], [0, 30], [30, 30]]) frame.fillRect(x, y, 10, 10);
        const atlas = {Get: (key, columns, rows, paint) => paint(drawn)};
        drawing.DrawPicture({atlas, sharpness: 1}, {rect: [0, 0, width, height], border: [10, 10, 10, 10], size: [40, 40]},
            frame.canvas);
        const Count = (x, y, right, down) => {
            let count = 0;
            while (drawn.getImageData(x + right * count, y + down * count, 1, 1).data[0] > 128) ++count;
            return count;
        };
        return [Count(0, 0, 1, 0), Count(0, 0, 0, 1), Count(width - 1, height - 1, -1, 0), Count(width - 1, height - 1, 0, -1)];
    }))");
    struct Case {
        int width, height, across, down;
    };
    const Case cases[] = {{40, 40, 10, 10}, {300, 25, 10, 10}, {31, 200, 10, 10}, {100, 12, 6, 12}};  // two of 6
    for (const auto& [width, height, across, down] : cases)
        EXPECT_EQ(browser.Evaluate(engine::Format("CornersOf({0}, {1})", width, height)).As<std::vector<int>>(),
                  (std::vector{across, down, across, down}))
            << width << " x " << height;
    EXPECT_EQ(browser.Errors(), std::vector<std::string>());
}

// All objects of a browser have such members.
TEST_F(Drawing, BonesMayHaveAnyName) {
    Import("poses");
    const std::string turn = R"((name, turned) => {
        const parts = ["", name].map(name => ({name, above: -1, at: [0, 0, 0]}));
        const motion = JSON.parse(`{"turns": {"${turned}": [1, 0, 0, 0]}}`);
        return [...new poses.Pose({parts, steps: new WeakMap()}, motion).values.slice(10, 14)];
    })";
    for (const char* name : {"Arm", "constructor", "__proto__"}) {
        const auto turned = [&](const char* other) {
            return browser.Evaluate(engine::Format("({0})('{1}', '{2}')", turn, name, other))
                .As<std::vector<float>>();
        };
        EXPECT_EQ(turned(name), (std::vector<float>{1, 0, 0, 0})) << name;
        EXPECT_EQ(turned("Leg"), (std::vector<float>{0, 0, 0, 1})) << name;
    }
}

}  // namespace
