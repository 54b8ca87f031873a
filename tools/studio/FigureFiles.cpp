/*
 * Turns one figure's sketch into its content files, each a name with JSON text. The constructor
 * builds a mesh for each skin upon the skeleton; Make then lets the other methods compose the
 * templates, clips and assets and gathers them in m_files, which it gives away, so it is meant to
 * be called once. Bones go about as indices into m_skeleton.bones() and become names or paths only
 * when they are written. The sketch is held by reference and the skins point into it, so it has to
 * outlive this object.
 */
#include "tools/studio/FigureFiles.h"

#include "engine/assets/JsonReader.h"

#include <numeric>
#include <set>

#include <nlohmann/json.hpp>

using nlohmann::ordered_json;

namespace
{
/// The children that show a body's skins; one who is dressed piece by piece needs them all.
constexpr const char* c_slots[] = {"skin_body", "skin_hair", "skin_face",
                                   "skin_hand", "skin_leg",  "skin_armor"};

// Rounds to four decimals, so 0.123456 becomes 0.1235. The division is done in double, since a
// float would be written with a tail of stray digits.
ordered_json Numbers(Vector3 v)
{
    ordered_json list = ordered_json::array();
    for (int i = 0; i < 3; ++i)
        list.push_back(std::round(v[i] * 10000) / 10000.0);
    return list;
}

/// Braces alone would make an object of some.
ordered_json List(std::initializer_list<ordered_json> items)
{
    return ordered_json::array_t(items);
}

ordered_json FileOf(const std::string& name)
{
    return {{"asset", name}};
}
} // namespace

FigureFiles::FigureFiles(const FigureSketch& sketch, std::string name)
    : m_sketch(sketch)
    , m_name(std::move(name))
    , m_skeleton(sketch.bones)
{
    // The map goes by name, and m_skins keeps that order. Body depends on it: of two worn skins
    // for one slot, the first by name is shown.
    for (const auto& [skinName, skin] : sketch.skins)
        Within("skins." + skinName,
               [&]
               {
                   ShapeMesh mesh(m_skeleton, sketch.palette);
                   for (std::size_t i = 0; i < skin.shapes.size(); ++i)
                       Within(i, [&] { mesh.Add(skin.shapes[i]); });
                   m_skins.push_back({m_name + '_' + skinName, &skin, std::move(mesh)});
               });
}

std::vector<DrawnFile> FigureFiles::Make()
{
    // A figure "hero" with the skins "a" and "b" gets the dressed and the bare body, and for "a"
    // hero_a.mesh, hero_a.prefab and hero_a_bones.asset. With one skin only the dressed body and
    // the mesh are made, as there is nothing to exchange.
    Add(m_name + "_tpose.prefab", Body(true));
    if (m_skins.size() > 1)
        Add(m_name + "_skl.prefab", Body(false));
    for (const Skin& skin : m_skins)
    {
        Add(skin.name + ".mesh", skin.mesh.ToJson());
        if (m_skins.size() < 2)
            continue;
        Add(skin.name + ".prefab", SkinTemplate(skin));
        Add(skin.name + "_bones.asset", BoneData(skin.mesh.bones()));
    }
    // A figure that plays another's clips writes none; Overrides and Body then name the files of
    // the mover instead.
    if (m_sketch.mover == m_name)
        for (const auto& [name, motion] : m_sketch.motions)
            Within("motions." + name,
                   [&, &name = name, &motion = motion] { Add(m_name + '_' + name + ".anim", Clip(motion)); });
    if (m_sketch.controller.empty())
        return std::move(m_files);
    Add(m_name + "_oc.overrideController", Overrides());
    if (m_sketch.mover == m_name)
    {
        // With three bones this is 0, 1, 2: the whole skeleton, where a skin's asset lists only
        // the bones of its mesh.
        std::vector<int> all(m_skeleton.bones().size());
        std::iota(all.begin(), all.end(), 0);
        Add(m_name + "_skeleton.asset", BoneData(all));
    }
    return std::move(m_files);
}

void FigureFiles::Add(std::string name, const ordered_json& content)
{
    // Text that is not valid UTF-8 makes dump throw. The keys are written in the order they were
    // added, so that order is part of the output.
    m_files.push_back({std::move(name), content.dump()});
}

// Finds the bones whose parent is the given index and calls itself for what hangs on them; -1 asks
// for those that hang on the figure itself. With hips (-1), spine (0) and leg (0), the call for -1
// gives hips, within which the call for 0 gives spine and leg.
ordered_json FigureFiles::BoneTree(int parent) const
{
    ordered_json children = ordered_json::array();
    for (std::size_t i = 0; i < m_skeleton.bones().size(); ++i)
    {
        const Skeleton::Bone& bone = m_skeleton.bones()[i];
        if (bone.parent != parent)
            continue;
        ordered_json object{{"name", bone.name}, {"position", Numbers(bone.at)}};
        if (bone.turn != Vector3(0))
            object["rotation"] = Numbers(bone.turn);
        if (ordered_json below = BoneTree(static_cast<int>(i)); !below.empty())
            object["children"] = std::move(below);
        children.push_back(std::move(object));
    }
    return children;
}

ordered_json FigureFiles::Body(bool isDressed) const
{
    ordered_json children = BoneTree(-1);
    std::set<std::string> slots;
    // The slot is taken only once the skin is known to be worn, so an unworn skin does not keep a
    // later one out. The paths lead through the bone tree of this body.
    for (const Skin& skin : m_skins)
        if (isDressed && skin.sketch->worn && slots.insert(skin.sketch->slot).second)
            children.push_back({{"name", skin.sketch->slot},
                                {"components", List({RendererOf(skin, [&](int bone)
                                                                { return m_skeleton.PathOf(bone); })})}});
    // Slots that no skin has filled still get a renderer without a mesh, so that there is a child
    // of that name to put one on.
    if (m_skins.size() > 1)
        for (const char* slot : c_slots)
            if (!slots.contains(slot))
                children.push_back(
                    {{"name", slot}, {"components", List({{{"type", "SkinnedMeshRenderer"}}})}});
    ordered_json body{{"children", children}};
    if (isDressed && !m_sketch.controller.empty())
        body["components"] = List({{{"type", "AnimationController"},
                                    {"fields",
                                     {{"controller", FileOf(m_name + "_oc.overrideController")},
                                      {"skeleton", FileOf(m_sketch.mover + "_skeleton.asset")}}}}});
    return body;
}

// Unlike in Body, the bones lie side by side under "bones", not in a tree. Each therefore stands
// at the translation of its whole place (column 3), not at its offset from a parent, and its path
// is just "bones/" and its name.
ordered_json FigureFiles::SkinTemplate(const Skin& skin) const
{
    ordered_json bones = ordered_json::array();
    for (int bone : skin.mesh.bones())
        bones.push_back({{"name", m_skeleton.bones()[bone].name},
                         {"position", Numbers(Vector3(m_skeleton.bones()[bone].place[3]))}});
    const ordered_json renderer =
        RendererOf(skin, [&](int bone) { return "bones/" + m_skeleton.bones()[bone].name; });
    return {{"components", List({{{"type", "XAvatarSkinned"},
                                  {"fields", {{"m_XAvatarBoneData", FileOf(skin.name + "_bones.asset")}}}}})},
            {"children", List({{{"name", skin.name}, {"components", List({renderer})}},
                               {{"name", "bones"}, {"children", bones}}})}};
}

/// For those who bind by the names of bones.
ordered_json FigureFiles::BoneData(const std::vector<int>& bones) const
{
    ordered_json names = ordered_json::array();
    for (int bone : bones)
        names.push_back(m_skeleton.bones()[bone].name);
    return {{"type", "XAvatarBoneData"}, {"fields", {{"m_RootBoneName", names[0]}, {"m_BoneNames", names}}}};
}

ordered_json FigureFiles::RendererOf(const Skin& skin, const std::function<std::string(int)>& pathOf) const
{
    ordered_json bones = ordered_json::array();
    for (int bone : skin.mesh.bones())
        bones.push_back({{"ref", pathOf(bone)}});
    // A figure that moves leaves the box of its rest.
    const Vector3 root(m_skeleton.bones()[skin.mesh.bones()[0]].place[3]);
    // The box is told from the first bone, so that bone's place is taken off. Half the size would
    // fit exactly; 0.65 of it and 0.2 more leave room. From 0 to 2 with the root at 1, the centre
    // is 0 and the extent 1.5.
    const Vector3 lowest = skin.mesh.lowest(), highest = skin.mesh.highest();
    return {
        {"type", "SkinnedMeshRenderer"},
        {"fields",
         {{"mesh", FileOf(skin.name + ".mesh")},
          {"materials", List({FileOf(skin.sketch->material.empty() ? "person.mat" : skin.sketch->material)})},
          {"bones", bones},
          {"rootBone", bones[0]},
          {"localBounds",
           {{"center", Numbers((lowest + highest) / 2.0f - root)},
            {"extents", Numbers((highest - lowest) * 0.65f + 0.2f)}}}}}};
}

// Sorts the poses into one track for each bone and property, adds the mirrored side, and writes a
// curve for each component with slopes worked out from the neighbouring keys.
ordered_json FigureFiles::Clip(const MotionSketch& motion) const
{
    using Track = std::map<float, Vector4>; // by share of the motion
    std::map<std::pair<int, std::string>, Track> tracks;
    // The other side's, as the mirror shows it: of the next step, or where the pose tells of one side only.
    auto add = [&](const PoseSketch& pose, float at, bool isOther, bool isTwin = false)
    {
        auto boneOf = [&](const std::string& name)
        { return m_skeleton.Find(isOther ? Skeleton::OtherSide(name) : name); };
        for (const auto& [name, turn] : pose.turns)
        {
            if (isTwin && pose.turns.contains(Skeleton::OtherSide(name)))
                continue;
            const int bone = boneOf(name);
            // The pose turns the bone from its rest, so the rest stands on the left. A mirror
            // across x keeps turns about x and reverses the others: (10, 20, 30) becomes (10, -20,
            // -30). A move changes only its x.
            const Quaternion q = FromEuler(m_skeleton.bones()[bone].turn) *
                                 FromEuler(isOther ? turn * Vector3(1, -1, -1) : turn);
            tracks[{bone, "localRotation"}][at] = {q.x, q.y, q.z, q.w};
        }
        for (const auto& [name, move] : pose.moves)
        {
            if (isTwin && pose.moves.contains(Skeleton::OtherSide(name)))
                continue;
            const int bone = boneOf(name);
            tracks[{bone, "localPosition"}][at] =
                Vector4(m_skeleton.bones()[bone].at + (isOther ? move * Vector3(-1, 1, 1) : move), 0);
        }
    };
    for (const PoseSketch& pose : motion.poses)
    {
        // A stride fills the first half with the step as given and the second with its mirror:
        // poses at 0 and 0.5 land at 0 and 0.25, and mirrored at 0.5 and 0.75.
        add(pose, motion.stride ? pose.at / 2 : pose.at, false);
        if (motion.stride)
            add(pose, pose.at / 2 + 0.5f, true);
        else
            add(pose, pose.at, true, true);
    }

    ordered_json curves = ordered_json::array();
    for (auto& [what, track] : tracks)
    {
        const auto& [bone, property] = what;
        // A copy, because the loop below adds keys to the track and would otherwise run into them.
        const Track own = track;
        if (motion.loop)
            for (const auto& [at, value] : own) // so that the line is smooth where the motion begins anew
            {
                track[at - 1] = value;
                track[at + 1] = value;
            }
        std::vector<std::pair<float, Vector4>> keys(track.begin(), track.end());
        const bool isTurn = property == "localRotation";
        // A quaternion and its negative are the same turn, but blending the four numbers between
        // them would go the long way round. Each key is compared with the one before after that
        // has had its own sign settled, so the order matters.
        for (std::size_t i = 1; i < keys.size(); ++i)
            if (isTurn && glm::dot(keys[i].second, keys[i - 1].second) < 0)
                keys[i].second = -keys[i].second;
        for (int part = 0; part < (isTurn ? 4 : 3); ++part)
        {
            ordered_json line = ordered_json::array();
            for (std::size_t i = 0; i < keys.size(); ++i)
            {
                // The far copies of a loop have served as neighbours for the slopes and are not
                // written.
                const bool isNear = keys[i].first >= -0.5f && keys[i].first <= 1.5f;
                if (!isNear)
                    continue;
                double slope = 0;
                // The slope is that of the line between both neighbours, per second: from 0 at the
                // start to 1 at the end of two seconds, a key between them gets 0.5. The outermost
                // keys have one neighbour and stay flat.
                if (i > 0 && i + 1 < keys.size())
                    slope = (keys[i + 1].second[part] - keys[i - 1].second[part]) /
                            ((keys[i + 1].first - keys[i - 1].first) * motion.seconds);
                auto few = [](double value) { return std::round(value * 10000) / 10000; };
                line.push_back(ordered_json::array({few(keys[i].first * motion.seconds),
                                                    few(keys[i].second[part]), few(slope), few(slope)}));
            }
            curves.push_back({{"path", m_skeleton.PathOf(bone)},
                              {"property", property + '.' + "xyzw"[part]},
                              {"curve", line}});
        }
    }
    return {{"length", motion.seconds}, {"loop", motion.loop}, {"curves", curves}};
}

ordered_json FigureFiles::Overrides() const
{
    ordered_json overrides = ordered_json::array();
    // For "walk" and the mover "hero", walk.anim of the controller is replaced by hero_walk.anim.
    // Late motions are left out.
    for (const auto& [name, motion] : m_sketch.motions)
        if (!motion.late)
            overrides.push_back(
                {{"base", FileOf(name + ".anim")}, {"clip", FileOf(m_sketch.mover + '_' + name + ".anim")}});
    return {{"base", FileOf(m_sketch.controller)}, {"overrides", overrides}};
}
