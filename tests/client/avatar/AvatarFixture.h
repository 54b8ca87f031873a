/*
 * Writes the prefabs, meshes and materials of a small wardrobe as text and dresses one avatar from
 * them. SetUp only fills the list of files; Load offers the list and makes the avatar, so a
 * derived test adds or replaces files between the two. LoadShaders comes after Load where effects
 * are to be put on, and DressHero or single setters then order the assets. Orders are finished
 * only once Dress has stepped the client until nothing is being loaded.
 */
#pragma once

#include "client/assets/XShader.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "tests/client/PackageAssets.h"

/// A client with a small wardrobe: a skeleton with a hand and a head, skins for it, weapons and their effects.
class AvatarTest : public PackageAssetsTest
{
protected:
    using XAvatar = RirUdero::XAvatar;
    using XAvatarPart = RirUdero::XAvatarPart;
    using XAvatarBodyPart = RirUdero::XAvatarBodyPart;
    using Skin = XAvatarPart::BodyPartSkinType;

    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        // The body mesh has two bind poses to go with the bones Root and Hand of the skins; the
        // weapon mesh has none, as its prefabs list no bones.
        files = {Shape("body.mesh", 2),
                 Shape("weapon.mesh", 0),
                 {"cloth.mat", R"({"shader": {"asset": "body.shader"}})"},
                 {"body.shader", R"({"shaderName": "X_Shader/C_Charactar/PBR/Standard"})"},
                 {"hero_tpose.prefab", Skeleton("")},
                 {"rider_tpose.prefab", Skeleton(R"(, {"name": "Tail"})")}};
        for (const char* skin :
             {"a_body_skin", "b_body_skin", "c_body_skin", "a_hair_skin", "b_hair_skin", "a_face_skin"})
            files.push_back({skin + std::string(".prefab"), SkinOf(R"({"name": "Root"}, {"name": "Hand"})")});
        for (const char* effect : {"DissolveEffect.mat", "InvisibleEffect.mat"})
            files.push_back({effect, R"({"shader": {"asset": "body.shader"}})"});
        files.push_back({"Default-Texture.shader", R"({"shaderName": "X_Shader/G_GUI/FrameAnimation"})"});
        for (const char* weapon : {"sword", "bow", "staff"})
            files.push_back({weapon + std::string(".prefab"),
                             R"({"components": [{"type": "SkinnedMeshRenderer", "fields": {
                                 "mesh": {"asset": "weapon.mesh"}, "materials": [{"asset": "cloth.mat"}]}}],
                                 "children": [{"name": "Tip", "position": [0, 1, 0]}]})"});
    }
    void Load()
    {
        Offer(files);
        avatar = SceneObject::Make("avatar")->AddComponent<XAvatar>();
    }
    /// The materials that effects put on, and the shaders of shadows.
    void LoadShaders()
    {
        SceneObject::Make("shaders")->AddComponent<XShader>();
        // GetShader and the effects can count on the shaders only after this wait, since loading
        // goes on over several steps.
        WaitUntil([] { return XShader::isInitSuccessful.stored(); });
    }
    /// A body in a skin with hair and face, and a sword in its hand.
    void DressHero()
    {
        Body().setAssetName("hero_tpose.prefab");
        Body().SetSkinName(Skin::Body, "a_body_skin.prefab");
        Body().SetSkinName(Skin::Hair, "a_hair_skin.prefab");
        Body().SetSkinName(Skin::Face, "a_face_skin.prefab");
        Weapon().setAssetName("sword.prefab");
        Dress();
    }
    // AddPart is called each time, and calls in a row rely on getting the same part back. The cast
    // is unchecked: it holds only for bodyType.
    XAvatarBodyPart& Body() { return static_cast<XAvatarBodyPart&>(*avatar->AddPart(XAvatar::bodyType)); }
    XAvatarPart& Weapon()
    {
        // The parent is set anew with each call, so a test that hangs the weapon elsewhere loses
        // that at its next call of Weapon().
        XAvatarPart& weapon = *avatar->AddPart(XAvatar::rWeapon);
        weapon.setParentPartType(XAvatar::bodyType);
        weapon.setParentBoneName("Hand");
        return weapon;
    }
    // Both conditions are needed: parts may be waiting while no coroutine runs, and the other way
    // round.
    bool IsAtRest() const { return !avatar->loadCoroutine() && avatar->waitLoadParts().empty(); }
    void Dress()
    {
        StepUntil([&] { return IsAtRest(); });
    }

    /// A triangle that bones may move.
    static ContentFile Shape(const std::string& name, int bones)
    {
        // One identity matrix is written for each bone, so bones do not shift the triangle at
        // rest. With 2 bones the text is two matrices joined by a comma; with 0 the bindPoses key
        // is left out altogether and only the closing brace follows.
        std::string poses;
        for (int i = 0; i < bones; ++i)
            poses += std::string(i ? ", " : "") + "[[1,0,0,0], [0,1,0,0], [0,0,1,0], [0,0,0,1]]";
        return {name, R"({"vertices": [[0,0,0], [0,1,0], [1,0,0]], "normals": [[0,0,-1], [0,0,-1], [0,0,-1]],
                          "uv": [[0,0], [0,1], [1,0]], "subMeshes": [{"triangles": [0, 1, 2]}])" +
                          (bones ? R"(, "bindPoses": [)" + poses + "]}" : "}")};
    }
    // The extra text goes straight behind the last child, so it has to be empty or begin with a
    // comma, as the Tail of the rider does.
    static std::string Skeleton(const std::string& more)
    {
        return R"({"children": [{"name": "Root", "children": [
                   {"name": "Hand", "position": [1, 1, 0]}, {"name": "Head", "position": [0, 2, 0]}]},
                   {"name": "skin_body"}, {"name": "skin_hair"}, {"name": "skin_face"},
                   {"name": "skin_hand"}, {"name": "skin_leg"}, {"name": "skin_armor"})" +
               more + "]}";
    }
    static std::string SkinOf(const std::string& bones)
    {
        return R"({"children": [{"name": "shape", "components": [{"type": "SkinnedMeshRenderer", "fields": {
                   "mesh": {"asset": "body.mesh"}, "materials": [{"asset": "cloth.mat"}]}}]},
                   {"name": "bones", "children": [)" +
               bones + "]}]}";
    }

    std::vector<ContentFile> files;
    // Unset until Load; Body, Weapon, IsAtRest and Dress all go through it.
    Ref<XAvatar> avatar;
};
