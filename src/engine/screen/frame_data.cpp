#include "engine/screen/frame_data.h"

#include <algorithm>
#include <functional>

#include "engine/interface/widgets.h"
#include "engine/objects/frame.h"
#include "engine/screen/json_text.h"
#include "engine/screen/page_files.h"
#include "engine/screen/page_input.h"
#include "engine/screen/panel_effects.h"
#include "engine/screen/shown_files.h"
#include "engine/screen/shown_interface.h"
#include "engine/screen/shown_scene.h"
#include "engine/screen/shown_sounds.h"
#include "engine/services/device.h"
#include "engine/services/json.h"
#include "engine/services/text.h"
#include "engine/show/picture.h"

namespace engine {
namespace {

void AddMatrix(JsonText& text, const char* key, const Mat4& matrix) { text.AddList(key, &matrix[0][0], 16); }

float PartOf(const Vec4& vector, char name) {
    return name == 'x' ? vector.x : name == 'y' ? vector.y : name == 'z' ? vector.z : vector.w;
}

// Puts values into the text of a shader: see `Shader::filter`.
std::string Fill(std::string text, const Properties& values) {
    for (auto from = text.find('{'); from != text.npos; from = text.find('{', from)) {
        const auto to = text.find('}', from);
        if (to == text.npos) break;
        const std::string name = text.substr(from + 1, to - from - 1);
        const auto dot = name.find('.');
        const float value =
            dot == name.npos ? values.GetFloat(name) : PartOf(values.GetVector(name.substr(0, dot)), name.back());
        text.replace(from, to + 1 - from, ToText(value));
    }
    return text;
}

// Adds CSS filters for the effects that this camera's picture went through in this frame.
void AddFilters(JsonText& text, const Camera& camera) {
    std::string filter;
    std::pair<std::string, std::string> masked;  // a filter and its mask
    bool own = false;
    for (const Drawing& drawing : Drawings()) {
        if (drawing.frame != Clock::FrameNumber()) continue;
        if (drawing.camera) own = drawing.camera == &camera;
        const auto shader = own ? Shader::Find(drawing.shader) : nullptr;
        if (!shader || shader->filter.empty()) continue;
        const std::string added = Fill(shader->filter, drawing.values);
        if (!shader->mask.empty())
            masked = {added, Fill(shader->mask, drawing.values)};
        else if (filter.find(added) == filter.npos)
            filter += (filter.empty() ? "" : " ") + added;
    }
    text.Add("filter", filter);
    if (!masked.first.empty()) text.Add("maskedFilter", masked.first).Add("mask", masked.second);
}

// The page's coordinates are right-handed, and its cameras look along the negative z axis.
std::string Describe(const Camera& camera, int target, std::uint32_t layers) {
    constexpr const char* kClears[] = {"sky", "color", "depth", "nothing"};
    Mat4 view = camera.view(), projection = camera.projection();
    for (int i = 0; i < 4; ++i) view[2][i] = -view[2][i];
    for (int i = 0; i < 4; ++i) view[i][2] = -view[i][2];
    projection[2] = -projection[2];
    const Color& back = camera.background;
    JsonText text;
    text.Add("target", target).Add("layers", layers).Add("clear", kClears[int(camera.clear)]);
    text.Add("background", {back.r, back.g, back.b, back.a});
    text.Add("size", {float(camera.pixelWidth()), float(camera.pixelHeight())});
    AddFilters(text, camera);
    AddMatrix(text, "view", view);
    AddMatrix(text, "projection", projection);
    return text.Text();
}

std::string DescribeCameras(const std::vector<Ref<Camera>>& cameras) {
    std::vector<std::string> all;
    for (const auto& camera : cameras)
        if (!ShownInterface::IsCameraOfPanels(*camera))
            all.push_back(Describe(*camera, camera->target ? int(ShownFiles::IdOf(camera->target)) : 0,
                                   PanelEffects::LayersOf(*camera)));
    for (const PanelEffects* effects : PanelEffects::Present())
        all.push_back(Describe(*effects->camera, effects->picture(), LayerBit(effects->layer)));
    return JsonList(all, std::identity());
}

std::string DescribeFog() {
    const Properties& values = GlobalProperties();
    const Value* on = values.Find("_FOG_ON");
    if (!on || !on->As<bool>()) return "null";
    const Color high = values.GetColor("_DistanceFogColor"), low = values.GetColor("_HeightFogColor");
    const Vec4 range = values.GetVector("_FogParam");
    return JsonText()
        .Add("color", {high.r, high.g, high.b})
        .Add("lowColor", {low.r, low.g, low.b})
        .Add("heights", {range.y, range.x})
        .Add("near", range.z)
        .Add("far", range.w)
        .Text();
}

std::string Describe(const Sprite& icon) {
    JsonText text;
    text.Add("title", icon.name);
    if (icon.texture && !icon.texture->bytes.empty()) text.Add("picture", ShownFiles::NameOf(icon.texture));
    return text.Text();
}

void AddSettings(const std::vector<Ref<Camera>>& cameras, FrameData& frame) {
    const auto add = [&](const char* key, std::string text) {
        frame.settings.emplace_back(key, std::make_shared<const std::string>(std::move(text)));
    };
    add("page", std::to_string(PageVersion()));
    const DeviceState& device = Device();
    add("size", Format("[{0},{1}]", device.nativeWidth, device.nativeHeight));
    add("resolution", ToText(float(device.screenWidth) / float(device.nativeWidth)));
    add("shadows", device.castShadows ? "true" : "false");
    const Notch& notch = device.notch;
    add("notch", Format("[{0},{1},{2},{3}]", notch.left, notch.top, notch.right, notch.bottom));
    if (device.icon) add("icon", Describe(*device.icon));
    add("cameras", DescribeCameras(cameras));
    add("fog", DescribeFog());
    const InputField* field = InputField::Edited();
    add("typing",
        field ? JsonText().Add("field", ShownInterface::IdOf(*field)).Add("text", field->text()).Text() : "null");
}

void AddAddresses(FrameData& frame) {
    constexpr double kListed = 2;  // seconds: a slow page gets few frames. One that loads later opens nothing
    const DeviceState& device = Device();
    if (device.openedAddresses.empty() || device.openedAt + kListed < Clock::RealTime()) return;
    frame.addresses.push_back({std::uint32_t(device.openedAddresses.size()),
                               std::make_shared<const std::string>(Json(device.openedAddresses.back()).Dump())});
}

}  // namespace

std::shared_ptr<const FrameData> MakeFrame() {
    auto frame = std::make_shared<FrameData>();
    frame->number = std::uint32_t(Clock::FrameNumber());
    frame->time = Clock::Now();
    auto cameras = Camera::Enabled();
    std::ranges::stable_sort(cameras, {}, [](const auto& camera) { return camera->depth; });
    std::uint32_t layers = 0;
    for (const auto& camera : cameras) layers |= camera->cullingMask;
    std::vector<Ref<Camera>> ofPanels;
    std::ranges::copy_if(cameras, std::back_inserter(ofPanels),
                         [](const auto& camera) { return ShownInterface::IsCameraOfPanels(*camera); });
    PanelEffects::Begin(std::move(ofPanels));
    ShownScene::AddTo(*frame, layers);
    ShownInterface::AddTo(*frame);
    ShownSounds::AddTo(*frame);
    AddAddresses(*frame);
    frame->pageInUse = PageInUse();
    frame->heard = HeardFromPages();
    AddSettings(cameras, *frame);
    return frame;
}

void ForgetFrames() {
    ShownScene::Forget();
    ShownInterface::Forget();
    ShownSounds::Forget();
    ShownFiles::Forget();
}

}  // namespace engine
