#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "check_content/content_check.h"
#include "engine/objects/object.h"
#include "engine/services/json.h"
#include "engine/services/text.h"
#include "engine/show/figure_motions.h"
#include "engine/show/grips.h"
#include "engine/show/model_file.h"
#include "engine/show/motion.h"
#include "engine/show/renderer.h"
#include "lua/script_fn.h"

namespace {

namespace fs = std::filesystem;
using engine::Assets;
using engine::FigureMotions;

// Returns the clips that models with this template play: those in the folder, and those that the template names.
std::vector<std::shared_ptr<engine::Clip>> ClipsOf(const engine::SceneObject& model, const fs::path& root,
                                                   const std::string& folder) {
    std::vector<std::shared_ptr<engine::Clip>> clips;
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(root / folder, missing))
        if (entry.path().extension() == engine::ExtensionOf(engine::AssetKind::Clip))
            clips.push_back(Assets::Builtin<engine::Clip>(folder + "/" + entry.path().stem().string()));
    if (const auto* player = model.Get<engine::ClipPlayer>()) {
        clips.insert(clips.end(), player->clips.begin(), player->clips.end());
        clips.push_back(player->defaultClip);
    }
    std::erase(clips, nullptr);
    return clips;
}

// Returns the file of the mesh to which the motions belong. Clothes share them, and name this mesh.
std::string FileOf(const FigureMotions& motions, const fs::path& root) {
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
        if (entry.path().extension() != engine::ExtensionOf(engine::AssetKind::Mesh)) continue;
        const std::string file = entry.path().lexically_relative(root).generic_string();
        const auto mesh = Assets::Builtin<engine::Mesh>(fs::path(file).replace_extension().generic_string());
        if (!mesh || mesh->motions.get() != &motions) continue;
        const auto json = engine::Json::Parse(engine::ReadFile(entry.path()).value());
        const auto* names = json.Find("animations");
        const auto* other = names ? names->If<std::string>() : nullptr;
        if (!other || Assets::Builtin<engine::Mesh>(*other)->motions != mesh->motions) return file;
    }
    return "";
}

// Returns whether the clip turns arms, so that its motion was made for people.
bool IsOfPerson(const engine::Clip& clip) {
    return clip.motion && std::ranges::any_of(clip.motion->turns, [](const engine::Motion::Track& track) {
               return track.part == engine::kLimbs[engine::Limb::Arm].name;
           });
}

// Returns whether the motion moves the figure without being fitted to it, such as a hat on the bone "Head".
bool Moves(const engine::Motion& motion, const engine::Mesh& figure) {
    const auto moved = std::ranges::count_if(figure.parts, [&](const engine::Mesh::Part& part) {
        return std::ranges::find(motion.turns, part.name, &engine::Motion::Track::part) != motion.turns.end();
    });
    return 2 * moved >= std::ssize(figure.parts);
}

std::string InQuotes(const std::string& text) { return engine::Json(text).Dump(); }

}  // namespace

void ContentCheck::Figures() {
    std::map<const FigureMotions*, std::set<std::string>> missing;  // the names of clips
    std::map<const FigureMotions*, bool> hasHand;                   // only of figures that may hold a weapon
    std::map<const FigureMotions*, bool> people;                    // true: some clips don't move the figure
    for (const auto& [id, row] : ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_model")) {
        const auto path = row.GetOr<std::string>("skl");
        auto folder = row.GetOr<std::string>("animationPath");
        if (folder.empty()) folder = path.substr(0, path.rfind('/'));
        for (const char* column : {"skl", "sklui", "skllogin"}) {
            const auto model = Assets::Builtin<engine::Template>(row.GetOr<std::string>(column));
            if (!model) continue;  // `Names` reports it
            constexpr const char* kHand = "DM_R_Hand";
            const bool isArmed = model->Root()->node()->DeepFindChild(kHand);
            for (const auto& body : model->Root()->AllBelow<engine::Renderer>(engine::SceneObject::Which::All)) {
                const auto* motions = body->mesh ? body->mesh->motions.get() : nullptr;
                if (!motions) continue;
                const FigureMotions* lender = &motions->Lender();
                const bool hasBones = body->mesh->parts.size() > 1;
                for (const auto& clip : ClipsOf(*model->Root(), folder_, folder)) {
                    const FigureMotions::Choice& choice = motions->Of(*clip);
                    if (choice.isMissing) missing[lender].insert(InQuotes(clip->name));
                    if (!hasBones || !IsOfPerson(*clip)) continue;
                    const bool isForeign = choice.motion == clip->motion || lender != motions;
                    people[motions] |= choice.isMissing || (isForeign && !Moves(*choice.motion, *body->mesh));
                    if (lender != motions && motions->MissingLimbs().empty()) people[lender] = true;
                }
                if (isArmed && hasBones) hasHand[motions] |= engine::FindGrip(*body->mesh, kHand) != nullptr;
            }
        }
    }
    for (const auto& [motions, has] : hasHand)
        if (!has)
            mistakes_.push_back(engine::Format(
                "{0}: weapons hang in the air, because no bone has the name of a right hand. docs/content.md "
                "shows how to choose a place for them",
                FileOf(*motions, folder_)));
    for (const auto& [motions, isStiff] : people) {
        const std::vector<std::string> unknown = motions->MissingLimbs();
        std::string list;
        for (const std::string& limb : unknown) list += (list.empty() ? "" : ", ") + InQuotes(limb);
        if (isStiff && !unknown.empty())
            mistakes_.push_back(engine::Format(
                "{0}: the figure can't move like other people, because no bone has a name such as {1}. "
                "Rename these bones",
                FileOf(*motions, folder_), list));
        using engine::Limb;
        if (unknown.empty() && motions->JointOf(Limb::Arm).x > motions->JointOf(Limb::Arm + Limb::ToRight).x)
            mistakes_.push_back(
                engine::Format("{0}: the figure looks backwards. Write \"rot\": [0, {1}, 0] beside its \"file\"",
                               FileOf(*motions, folder_), std::fmod(motions->File().rot.y + 180, 360.0f)));
    }
    for (const auto& [motions, clips] : missing) {
        std::string list, animations;
        for (const std::string& clip : clips) list += (list.empty() ? "" : ", ") + clip;
        for (const std::string& name : motions->File().Animations())
            animations += (animations.empty() ? "" : ", ") + InQuotes(name);
        mistakes_.push_back(engine::Format(
            "{0}: the figure only stands during these clips: {1}. Name their \"animations\", as docs/content.md "
            "shows. {2}.glb has {3}",
            FileOf(*motions, folder_), list, motions->File().name, animations));
    }
}
