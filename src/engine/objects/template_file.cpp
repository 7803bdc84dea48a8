#include "engine/objects/template_file.h"

#include <unordered_set>

#include "engine/interface/graphic.h"
#include "engine/interface/rect_node.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/services/assets.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/show/material.h"
#include "engine/show/mesh.h"

namespace engine {
namespace {

template <class V>
V ReadVector(const Json& j) {
    V v{};
    for (int i = 0; i < v.length(); ++i) v[i] = j.At(std::size_t(i)).As<float>();
    return v;
}

class Builder {
public:
    explicit Builder(std::string file) : file_(std::move(file)) {}

    std::shared_ptr<Template> MakeTemplate(const Json& j, std::string_view name) {
        auto source = Source(j, "");
        std::shared_ptr<Template> made;
        if (source)
            made = std::make_shared<Template>(source->Root());
        else
            made = std::make_shared<Template>(std::string(name), NewNode(j));
        root_ = made->Root()->node();
        Fill(*made->Root(), j, "", source != nullptr);
        SetFields();
        return made;
    }

    void MakeScene(const Json& j) {
        for (auto& [key, value] : j.Fields())
            if (key != "children" && key != "name") Error("", Format("\"{0}\": a scene has no such key", key));
        Children(nullptr, j, "", false);
        SetFields();
    }

private:
    static constexpr int kMaxDepth = 200;
    struct Pending {
        Ref<Component> component;
        const Json::Object* fields;
        std::string path;
    };

    void Error(const std::string& path, std::string_view text) {
        Assets::TellFault(file_,
                          Format("{0}: {1}", path.empty() || path[0] == ':' ? "the root" + path : path, text));
    }
    template <class F>
    void Try(const std::string& path, std::string_view key, F&& fn) {
        try {
            fn();
        } catch (const std::exception& error) {
            Error(path, Format("\"{0}\": {1}", key, error.what()));
        }
    }

    static std::unique_ptr<Node> NewNode(const Json& j) {
        return j.Find("rect") ? std::make_unique<RectNode>() : nullptr;
    }
    std::shared_ptr<Template> Source(const Json& j, const std::string& path) {
        auto* key = j.Find("template");
        if (!key) return nullptr;
        std::shared_ptr<Template> found;
        Try(path, "template", [&] {
            std::string name = key->As<std::string>();
            found = std::dynamic_pointer_cast<Template>(Assets::Find(name, AssetKind::Template));
            if (!found) throw std::runtime_error(Format("there is no template {0}", name));
        });
        return found;
    }

    void Fill(SceneObject& object, const Json& j, const std::string& path, bool inherited) {
        Node& node = *object.node();
        for (auto& [key, value] : j.Fields()) {
            Try(path, key, [&, &key = key, &value = value] {
                if (key == "name")
                    object.name = value.As<std::string>();
                else if (key == "tag")
                    object.tag = value.As<std::string>();
                else if (key == "layer")
                    object.layer = ReadLayer(value);
                else if (key == "active")
                    object.SetActive(value.As<bool>());
                else if (key == "pos")
                    node.SetLocalPosition(ReadVector<Vec3>(value));
                else if (key == "rot")
                    node.SetLocalEulerAngles(ReadVector<Vec3>(value));
                else if (key == "scale")
                    node.SetLocalScale(ReadVector<Vec3>(value));
                else if (key == "rect")
                    FillRect(node, value);
                else if (key != "template" && key != "components" && key != "children")
                    throw std::runtime_error("an object has no such key");
            });
        }
        for (const Json& component : List(j, "components", path))
            Try(path, "components", [&] { AddComponent(object, component, path, inherited); });
        Children(&node, j, path, inherited);
    }

    const Json::Array& List(const Json& j, std::string_view key, const std::string& path) {
        static const Json::Array none;
        const Json* list = j.Find(key);
        if (!list) return none;
        if (auto* items = list->If<Json::Array>()) return *items;
        Error(path, Format("\"{0}\": an array expected", key));
        return none;
    }

    static int ReadLayer(const Json& value) {
        auto* name = value.If<std::string>();
        int layer = name ? LayerOf(*name) : value.As<int>();
        if (layer < 0 || layer > 31) throw std::runtime_error("there is no such layer");
        return layer;
    }

    static void FillRect(Node& node, const Json& j) {
        RectNode* rect = node.AsRect();
        if (!rect) throw std::runtime_error("the object of the template isn't an interface object");
        for (auto& [key, value] : j.Fields()) {
            Vec2 v = ReadVector<Vec2>(value);
            if (key == "anchorMin")
                rect->SetAnchorMin(v);
            else if (key == "anchorMax")
                rect->SetAnchorMax(v);
            else if (key == "pivot")
                rect->SetPivot(v);
            else if (key == "pos")
                rect->SetAnchoredPosition(v);
            else if (key == "size")
                rect->SetSizeDelta(v);
            else
                throw std::runtime_error(Format("a rectangle has no {0}", key));
        }
    }

    void Children(Node* parent, const Json& j, const std::string& path, bool inherited) {
        auto& list = List(j, "children", path);
        if (list.empty()) return;
        if (++depth_ > kMaxDepth)
            Error(path, "the objects are nested too deeply");
        else
            for (const Json& child : list) Try(path, "children", [&] { Child(parent, child, path, inherited); });
        --depth_;
    }

    void Child(Node* parent, const Json& j, const std::string& path, bool inherited) {
        std::string name = j.Get("name", "");
        if (inherited && parent)
            for (const auto& there : parent->Children())
                if (there->Name() == name && done_.insert(there->Owner()).second)
                    return Fill(*there->Owner(), j, Below(path, name), true);
        SceneObject* object = nullptr;
        auto source = Source(j, Below(path, name));
        if (source) {
            object = Instantiate(source->Root(), {.parent = parent});
            object->name = source->Root()->name;
        } else {
            object = NewObject(name, NewNode(j), parent);
        }
        done_.insert(object);
        if (!parent) roots_.push_back(object->node());
        Fill(*object, j, Below(path, object->name), source != nullptr);
    }
    static std::string Below(const std::string& path, const std::string& name) {
        return path.empty() ? name : path + "/" + name;
    }

    void AddComponent(SceneObject& object, const Json& j, const std::string& path, bool inherited) {
        std::string name = j.At("class").As<std::string>();
        const ClassData* data = Classes().Find(name);
        if (!data || !data->component) return Error(path, Format("no component class is named {0}", name));
        Component* component = nullptr;
        if (inherited)
            for (auto& c : object.Components())
                if (!component && Classes().ClassOf(*c) == data && !done_.contains(c.Get())) component = c.Get();
        if (!component) {
            component = object.Add(*data->component);
            if (dynamic_cast<Graphic*>(component) && !object.node()->AsRect())
                Error(path + ":" + name, "its object needs a \"rect\", or it can't be placed or tapped");
        }
        done_.insert(component);
        for (auto& [key, value] : j.Fields())
            if (key != "class" && key != "enabled" && key != "fields")
                Error(path + ":" + name, Format("\"{0}\": a component has no such key", key));
        if (auto* enabled = j.Find("enabled")) component->SetEnabled(enabled->As<bool>());
        // Fields may refer to objects further down in the file: set them once all objects exist.
        if (auto* fields = j.Find("fields")) pending_.push_back({component, &fields->Fields(), path + ":" + name});
    }

    void SetFields() {
        for (Pending& p : pending_) {
            const ClassData* data = Classes().ClassOf(*p.component);
            for (auto& [key, value] : *p.fields) {
                const Row* row = data->Find(key);
                if (!row || row->kind == RowKind::Method || row->isStatic || !(row->access & kTemplate)) {
                    // Reject fields that aren't marked for templates: copies would lose them.
                    Error(p.path, Format(row ? "{0} can't be set here" : "there is no field {0}", key));
                    continue;
                }
                Try(p.path, key,
                    [&, &value = value] { SetField(Value(p.component.Get()), *row, Read(value, TypeOf(*row))); });
            }
        }
    }

    static std::string TypeOf(const Row& row) {
        if (row.field) return row.field->name();
        if (!row.setSignature) throw std::runtime_error("it can't be written");
        return row.setSignature->parameters[0].name();
    }

    // Converts a JSON value to the type of the field.
    Value Read(const Json& j, const std::string& type) {
        if (auto* b = j.If<bool>()) return Value(*b);
        if (auto* i = j.If<std::int64_t>()) return Value(*i);
        if (auto* d = j.If<double>()) return Value(*d);
        if (auto* text = j.If<std::string>()) return type == "Shader" ? ShaderNamed(*text) : Value(*text);
        if (j.If<Json::Object>()) return ReadObject(j, type);
        if (j.If<Json::Array>()) return ReadArray(j, type);
        return {};
    }

    static Value ShaderNamed(const std::string& name) {
        if (auto shader = Shader::Find(name)) return Value(shader);
        throw std::runtime_error(Format("there is no shader \"{0}\"", name));
    }

    Value ReadArray(const Json& j, const std::string& type) {
        if (type == "Vector2") return Value(ReadVector<Vec2>(j));
        if (type == "Vector3") return Value(ReadVector<Vec3>(j));
        if (type == "Vector4") return Value(ReadVector<Vec4>(j));
        if (type == "Quaternion") return Value(FromEuler(ReadVector<Vec3>(j)));
        if (type == "Color") {
            Vec3 rgb = ReadVector<Vec3>(j);
            return Value(Color{rgb.x, rgb.y, rgb.z, j.Items().size() > 3 ? j.At(3).As<float>() : 1});
        }
        if (type == "Curve") return Value(ReadCurve(j));
        constexpr std::string_view kList = "list of ";
        std::string item = type.starts_with(kList) ? type.substr(kList.size()) : "any";
        std::vector<Value> list;
        for (const Json& one : j.Items()) {
            Value value = Read(one, item);
            const bool isMissing = one.If<Json::Object>() && value.IsNone();  // an asset: the others still count
            if (!isMissing) list.push_back(std::move(value));
        }
        return Value(std::move(list));
    }

    static Curve ReadCurve(const Json& keys) {
        Curve curve;
        for (const Json& k : keys.Items()) {
            auto number = [&](std::size_t i) { return i < k.Items().size() ? k.At(i).As<float>() : 0; };
            curve.Add(CurveKey{number(0), number(1), number(2), number(3)});
        }
        return curve;
    }

    static CurveWrap ReadCurveWrap(const std::string& name) {
        if (name == "clamp" || name == "once") return CurveWrap::Clamp;
        if (name == "loop") return CurveWrap::Loop;
        if (name == "pingpong") return CurveWrap::PingPong;
        throw std::runtime_error(Format("a curve has no wrap mode \"{0}\"", name));
    }

    Value ReadObject(const Json& j, const std::string& type) {
        if (j.Find("node")) return Reference(j, type);
        if (auto* asset = j.Find("asset")) {
            std::string path = asset->As<std::string>(), kind = j.Get("kind", "other");
            const AssetKind wanted = AssetKindOf(kind);
            const std::shared_ptr<Shared> found =
                wanted == AssetKind::Model ? Assets::FindModel(path) : Assets::Find(path, wanted);
            if (!found)
                Assets::TellFault(file_, Format("there is no {0} {1}", kind, path) +
                                             (wanted == AssetKind::Model ? Assets::HowToMake(path) : ""));
            return Value(found);
        }
        if (type == "Curve") {
            Curve curve = ReadCurve(j.At("keys"));
            curve.wrap = ReadCurveWrap(j.Get("wrap", "clamp"));
            return Value(curve);
        }
        constexpr std::string_view kMap = "map from ";
        if (type.starts_with(kMap)) {
            std::string item = type.substr(type.find(" to ") + 4);
            if (type.starts_with("map from integer")) return ReadMap<std::int64_t>(j, item);
            return ReadMap<std::string>(j, item);
        }
        return ReadRecord(j, type);
    }

    template <class Key>
    Value ReadMap(const Json& j, const std::string& item) {
        std::map<Key, Value> map;
        for (auto& [key, value] : j.Fields()) {
            if constexpr (std::is_same_v<Key, std::string>)
                map[key] = Read(value, item);
            else if (auto number = ParseInt64(key))
                map[*number] = Read(value, item);
            else
                throw std::runtime_error(Format("the key {0} isn't a number", key));
        }
        return Value(std::move(map));
    }

    // Creates a new record of the given type and sets its fields.
    Value ReadRecord(const Json& j, const std::string& type) {
        const ClassData* data = nullptr;
        for (auto& one : Classes().Everything())
            if (!one->constructors.empty() && ShortTypeName(*one->type) == type) data = one.get();
        if (!data) throw std::runtime_error(Format("{0} expected", type));
        Value record = Construct(*data, nullptr, 0);
        // Copies of the template share assets, so any field of an asset may be set. Other records are copied, but
        // only with the fields that are marked for templates.
        bool isAsset = std::dynamic_pointer_cast<Asset>(record.As<std::shared_ptr<Shared>>()) != nullptr;
        for (auto& [key, value] : j.Fields()) {
            const Row* row = data->Find(key);
            if (!row || row->kind == RowKind::Method || !(isAsset || row->access & kTemplate))
                throw std::runtime_error(Format("{0} has no field {1} that templates may set", data->name, key));
            SetField(record, *row, Read(value, TypeOf(*row)));
        }
        return record;
    }

    Value Reference(const Json& j, const std::string& type) {
        std::string path = j.At("node").As<std::string>();
        Node* node = root_;
        if (root_ && !path.empty()) node = root_->Child(path);
        if (!root_) node = FromRoots(path);
        if (!node) throw std::runtime_error(Format("there is no object \"{0}\"", path));
        if (auto* name = j.Find("class")) {
            const ClassData* wanted = Classes().Find(name->As<std::string>());
            for (auto& c : node->Owner()->Components()) {
                const ClassData* own = Classes().ClassOf(*c);
                if (wanted && own && own->DerivesFrom(*wanted)) return Value(c.Get());
            }
            throw std::runtime_error(Format("\"{0}\" has no {1}", path, name->As<std::string>()));
        }
        if (type == "SceneObject") return Value(node->Owner());
        return Value(node);
    }
    Node* FromRoots(std::string_view path) const {
        auto slash = path.find('/');
        for (Node* root : roots_)
            if (root->Name() == path.substr(0, slash))
                if (Node* found = slash == path.npos ? root : root->Child(path.substr(slash + 1))) return found;
        return nullptr;
    }

    std::string file_;
    Node* root_ = nullptr;  // root of the template; null when a scene is built
    std::vector<Node*> roots_;
    std::unordered_set<const Object*> done_;  // objects and components that an entry has already added or changed
    std::vector<Pending> pending_;
    int depth_ = 0;
};

std::shared_ptr<const Json> Parse(std::string_view text, const std::string& file) {
    try {
        auto parsed = std::make_shared<const Json>(Json::Parse(text));
        if (parsed->If<Json::Object>()) return parsed;
        Assets::TellFault(file, "an object is expected");
    } catch (const std::exception& error) {
        Assets::TellFault(file, error.what());
    }
    return nullptr;
}

}  // namespace

std::shared_ptr<Template> ReadTemplate(std::string_view text, std::string_view name, const std::string& file) {
    auto parsed = Parse(text, file);
    return parsed ? Builder(file).MakeTemplate(*parsed, name) : nullptr;
}

SceneBuilder ReadScene(std::string_view text, const std::string& file) {
    auto parsed = Parse(text, file);
    if (!parsed) return {};
    return [parsed, file] { Builder(file).MakeScene(*parsed); };
}

SceneBuilder FindSceneFile(const std::string& name) {
    std::string file;
    auto text = Assets::SceneText(name, file);
    if (text) return ReadScene(*text, file);
    LogError(Format("there is no scene \"{0}\"", name));
    return {};
}

}  // namespace engine
