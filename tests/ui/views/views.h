#pragma once
#include "assets/resource_loader.h"
#include "engine/interface/stage.h"
#include "engine/show/clip_player.h"
#include "kit/panel_world.h"
#include "kit/rows.h"
#include "ui/views/model_view.h"

// A world with models and templates of views: adds their rows to the scripts and their files to the content.
template <class World>
struct WithModels : OnStage<WithPanels<World>> {
    void SetUp() override {
        OnStage<WithPanels<World>>::SetUp();
        this->ShipFile("view.asset", R"({"kind": "rendertexture", "width": 64, "height": 64})");
        this->ShipFile("Material/RTMaterial.mat", R"({"shader": "UI/Default"})");
        this->ShipFile("Shaders/shaders.json", R"([{"name": "UI/Default"}])");
        for (const char* clip : {"stand", "idle", "born"}) Clip(clip);
        this->ShipScript("");
        ScriptGlobals();
        LuaMgr::DoString(kit::kRowScripts);
        LuaMgr::DoString("ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 10, 10");
        LogMgr::EnableLog = true;  // tests check warnings
        this->Panels().PanelManager::Init();
    }
    void TearDown() override {
        LogMgr::EnableLog = false;
        OnStage<WithPanels<World>>::TearDown();
    }

    void Clip(const std::string& name) {
        this->ShipFile("m/" + name + ".asset", R"({"kind": "clip", "length": 1, "loop": )" +
                                                   std::string(name.starts_with("stand") ? "true}" : "false}"));
    }
    // Adds a model for the interface and the scene. It has the nodes to which weapons and wings are attached, and
    // the given clips.
    void Model(int id, const std::string& fields = "", const std::string& clips = "") {
        std::string list;
        for (const std::string_view clip : engine::Split(clips, ' '))
            if (!clip.empty())
                list += (list.empty() ? "" : ",") + engine::Format(R"({"asset": "m/{0}", "kind": "clip"})", clip);
        const std::string name = engine::ToText(id);
        this->ShipFile("m/" + name + ".sceneobject",
                       R"({"name": ")" + name +
                           R"(", "components": [{"class": "ClipPlayer", "fields": {"clips": [)" + list +
                           R"(]}}], "children": [
            {"name": "body", "components": [{"class": "SkinnedRenderer"}]},
            {"name": "DM_R_Hand"}, {"name": "DM_L_Hand"}, {"name": "E_back"}, {"name": "E_Root"}]})");
        Row(id, fields);
    }
    // Adds a part that is attached to models, with the scale 2, and inactive like many templates. A dual weapon
    // has a part for each hand.
    void Part(int id, bool dual = false) {
        const std::string name = engine::ToText(id);
        this->ShipFile("m/" + name + ".sceneobject",
                       R"({"name": ")" + name +
                           R"(", "active": false, "pos": [5, 0, 0], "scale": [2, 2, 2], "children": [)" +
                           (dual ? R"({"name": "DM_R_wuqi01"}, {"name": "DM_L_wuqi01"})" : "") + "]}");
        Row(id);
    }
    static void Row(int id, const std::string& fields = "") {
        kit::Row("GetModel", id,
                 engine::Format("skl = 'm/{0}', sklui = 'm/{0}', skllogin = 'm/{0}',", id) + fields);
    }
    // Adds the template of a view. `fields` refer to its parts, "ModelParent" and "Camera" among them.
    void View(const std::string& path, const std::string& component, const std::string& fields) {
        this->ShipFile(path + ".sceneobject", R"({"name": "view", "components": [{"class": ")" + component +
                                                  R"(", "fields": {)" + fields + R"(}}], "children": [)" +
                                                  kCamera + R"(, {"name": "ModelParent", "rot": [0, 180, 0]}]})");
    }
    static constexpr const char* kCamera =
        R"({"name": "Camera", "components": [{"class": "Camera", "fields": {"target": {"asset": "view", "kind": "rendertexture"}}}]})";

    // Returns the template names of the visible parts below this node of the model: "12 13 ".
    static std::string On(const engine::SceneObject* model, const char* anchor) {
        std::string names;
        for (const auto& child : model->node()->DeepFindChild(anchor)->Children())
            if (child->Owner()->ActiveSelf()) names += child->Name().substr(0, child->Name().find('(')) + " ";
        return names;
    }
    engine::SceneObject* Picture(const char* name) {  // an image of a panel
        engine::SceneObject* image =
            engine::NewObject(name, std::make_unique<engine::RectNode>(), this->root->node());
        image->node()->AsRect()->SetSize({200, 200});
        image->Add<engine::RawImage>();
        return image;
    }
    static float Yaw(const engine::Node& node) { return node.localEulerAngles().y; }
};
