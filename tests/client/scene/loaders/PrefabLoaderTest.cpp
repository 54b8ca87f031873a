/*
 * Loads prefabs by name from assets offered in memory and checks what the loader hangs beneath
 * itself. Scripts set the name, frames are stepped until the object arrives, and the tests then
 * look at its placement, layer, materials and particles. Further tests cover pooling, textures
 * asked for before or after loading, and stencil masks taken from a parent panel. The loader
 * member and the Lua global of the same name must refer to the same component, since names are set
 * through one and results read through the other.
 */
#include "client/scene/loaders/PrefabLoader.h"

#include "client/assets/GopManager.h"
#include "client/assets/XShader.h"
#include "client/scene/loaders/ModelStencilMaterial.h"
#include "client/scene/loaders/XGUIModelStencil.h"
#include "engine/objects/Layers.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "engine/rendering/renderers/ParticleRenderer.h"
#include "engine/rendering/textures/Picture.h"
#include "engine/ui/RawImage.h"
#include "tests/client/PackageAssets.h"

namespace
{
class PrefabLoaderTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        // The prefabs refer to materials and shaders by asset name, so a chain such as b.prefab,
        // b.mat, lit.shader has to be offered whole.
        Offer({{"a.prefab", R"({"children": [{"name": "dust", "components": [
                   {"type": "ParticleSystem"}, {"type": "ParticleRenderer"}]}]})"},
               {"b.prefab", R"({"children": [{"name": "sign", "components": [{"type": "MeshRenderer",
                   "fields": {"materials": [{"asset": "b.mat"}]}}]}]})"},
               {"b.mat", R"({"shader": {"asset": "lit.shader"}})"},
               {"lit.shader", R"({"shaderName": "X_Shader/B_Scene/Light BlinnPhong"})"},
               {"Default-Texture.shader", R"({"shaderName": "Default-Texture"})"},
               {"stencil.shader", R"({"shaderName": "X_Shader/G_GUI/ModelStenil"})"},
               {"ModelStencilMat.mat", R"({"shader": {"asset": "stencil.shader"}})"},
               {"red.png", Pictures::EncodePng(1, 1, std::vector<Color32>(1))},
               {"blue.png", Pictures::EncodePng(1, 1, std::vector<Color32>(1))}});
        loader = SceneObject::Make("loader")->AddComponent<PrefabLoader>();
        LuaState::Set("loader", Ref<PrefabLoader>(loader));
        // A function rather than a single registration, because changing the name drops the
        // listeners and each load needs its own.
        Lua("events = 0 function listen() loader.onComplete:AddListener(function() events = events + 1 end) "
            "end");
    }
    /// What the scripts name next, once it stands there.
    void Show(const std::string& name)
    {
        // The listener is added after the name is set; the other way round it would be dropped
        // with the old name.
        Lua("loader.assetName = '" + name + "' listen()");
        // This relies on a new name letting go of the old object, or the wait would end on what
        // was shown before.
        StepUntil([&] { return loader->loadGameObject(); });
    }
    std::string shown() const { return loader->loadGameObject() ? loader->loadGameObject()->name() : "none"; }

    Ref<PrefabLoader> loader;
};
} // namespace

TEST_F(PrefabLoaderTest, TheLastNameIsWhatShows)
{
    Lua("loader.assetName = 'a.prefab' listen()");
    Step();
    // The name changes after one step, while the first prefab is still on its way.
    Lua("loader.assetName = 'b.prefab' listen()");
    StepUntil([&] { return loader->loadGameObject(); });
    // The extra steps give the first prefab time to arrive late, so that a stray second child
    // would be seen.
    Steps(5);
    EXPECT_EQ(shown(), "b(Clone)");
    EXPECT_EQ(loader->transform()->childCount(), 1) << "the first one came too late";
    // One event, though two listeners were added: the one registered for a.prefab is gone, and
    // lastAssetName holds the name before the current one.
    EXPECT_EQ(Lua("return events .. loader.lastAssetName"), "1a.prefab") << "its listener went with the name";
    // Setting the name already shown keeps the object, with no step needed to bring it back.
    Lua("loader.assetName = 'b.prefab'");
    EXPECT_EQ(shown(), "b(Clone)");
    Lua("loader.assetName = ''");
    Steps(2);
    EXPECT_EQ(loader->transform()->childCount(), 0);
    EXPECT_EQ(Lua("return loader.lastAssetName"), "b.prefab");

    loader->sceneObject()->SetActive(false);
    // An inactive loader takes the name but loads nothing until it is switched on again.
    Lua("loader.assetName = 'a.prefab'");
    Steps(5);
    EXPECT_EQ(shown(), "none");
    loader->sceneObject()->SetActive(true);
    StepUntil([&] { return loader->loadGameObject(); });
    EXPECT_EQ(shown(), "a(Clone)");
}

TEST_F(PrefabLoaderTest, WhatItShowsIsPlacedAsItSays)
{
    loader->prab_position = {1, 2, 3};
    loader->prab_rotation = {0, 90, 0};
    loader->prab_scale = Vector3(2);
    loader->layer = PrefabLoader::Layer::UIModel;
    loader->setChildLayer = true;
    loader->effectMaskMode = PrefabLoader::EffectMaskingMode::VisibleOutSideMask;
    // Completion switches the loader's own object off, which is why it is activated again before
    // the rest is checked.
    loader->setCompleteDisabled(true);
    Show("a.prefab");
    EXPECT_FALSE(loader->sceneObject()->activeSelf());
    loader->sceneObject()->SetActive(true);
    const Transform& place = *loader->loadGameObject()->transform();
    EXPECT_EQ(place.localPosition(), Vector3(1, 2, 3));
    // A quarter turn about y takes forward from z to x.
    EXPECT_TRUE(NearlyEqual(place.forward(), {1, 0, 0}));
    auto* dust = place.Find("dust")->GetComponent<ParticleRenderer>();
    // The layer is read from the child, since setChildLayer has to carry it below the prefab's
    // root.
    EXPECT_EQ(dust->sceneObject()->layer(), Layers::Find("UIModel"));
    EXPECT_EQ(dust->maskInteraction, MaskInteraction::VisibleOutside);
    Lua("loader:SetEffectGray(true)");
    EXPECT_EQ(dust->GetComponent<ParticleSystem>()->startColor.r, 0.5f);
    // The prefab has no animation, so playing one by name has to pass without harm.
    Lua("loader:SetEffectAvtive(false) loader:PlayAnimation('none')");
    EXPECT_FALSE(loader->loadGameObject()->activeSelf());
}

TEST_F(PrefabLoaderTest, ThePoolBringsItAsNew)
{
    loader->isPool = true;
    Show("a.prefab");
    // Looked up afresh on each call, because the shown object is replaced with each Show.
    const auto particles = [&] { return loader->loadGameObject()->GetComponentInChildren<ParticleSystem>(); };
    const Color before = particles()->startColor;
    Lua("loader:SetEffectGray(true)");
    EXPECT_NE(particles()->startColor, before);
    // Showing another prefab gives the greyed one up; when it is shown again, the tint must be
    // gone and the object active.
    Show("b.prefab");
    Show("a.prefab");
    EXPECT_EQ(particles()->startColor, before);
    EXPECT_TRUE(loader->loadGameObject()->activeInHierarchy());
}

TEST_F(PrefabLoaderTest, AListenerMayAskForTheSameTemplate)
{
    auto* second = SceneObject::Make("second")->AddComponent<PrefabLoader>();
    LuaState::Set("second", Ref<PrefabLoader>(second));
    // The second request for the template is made while the first one's completion is being
    // announced. It must not get lost, and the wait below is what proves it.
    Lua("loader.assetName = 'a.prefab' loader.onComplete:AddListener(function() second.assetName = "
        "'a.prefab' end)");
    StepUntil([&] { return second->loadGameObject(); });
}

TEST_F(PrefabLoaderTest, RenderersGetSprites)
{
    Show("b.prefab");
    auto* sign = loader->loadGameObject()->GetComponentInChildren<MeshRenderer>();
    // Two textures race for the same renderer and the later request wins whichever arrives first;
    // a child that does not exist must not disturb them.
    Lua("loader:RenderProperty_SetTexture('sign', 'red.png', false) "
        "loader:RenderProperty_SetTexture('sign', 'blue.png', false) "
        "loader:RenderProperty_SetTexture('nowhere', 'red.png', false)");
    StepUntil([&] { return sign->sharedMaterial()->mainTexture(); });
    Steps(5);
    EXPECT_EQ(sign->sharedMaterial()->mainTexture()->name(), "blue") << "the last one holds";
    Lua("loader.assetName = ''");
    Steps(2);

    // The texture is asked for while there is no renderer yet, so the loader has to remember it
    // and apply it once the prefab stands.
    Lua("loader.assetName = 'b.prefab' loader:RenderProperty_SetTexture('sign', 'red.png', false)");
    StepUntil([&] { return loader->loadGameObject(); });
    sign = loader->loadGameObject()->GetComponentInChildren<MeshRenderer>();
    StepUntil([&] { return sign->sharedMaterial()->mainTexture(); });
    EXPECT_EQ(sign->sharedMaterial()->mainTexture()->name(), "red") << "wanted before the template was there";
}

TEST_F(PrefabLoaderTest, AMaskOfTheInterfaceCutsIt)
{
    SceneObject::Make("shaders")->AddComponent<XShader>();
    StepUntil([] { return XShader::isInitSuccessful.stored(); });
    SceneObject* panel = SceneObject::Make("panel");
    auto* image = panel->AddComponent<RawImage>();
    auto* mask = panel->AddComponent<XGUIModelStencil>();
    loader->transform()->SetParent(panel->transform());
    for (int i = 0; i < 2; ++i)
    {
        // The second pass shows that switching the mask off and on leads back to the same material
        // values.
        EXPECT_EQ(image->material()->GetFloat("_StencilComp"), 8);
        EXPECT_EQ(image->material()->renderQueue(), 2450);
        mask->setEnabled(false);
        mask->setEnabled(true);
    }
    Show("b.prefab");
    const auto comparison = [&]
    {
        // Read through material() at each call, so it reflects whatever the renderer holds at that
        // moment.
        return loader->loadGameObject()->GetComponentInChildren<MeshRenderer>()->material()->GetFloat(
            "_StencilComp");
    };
    EXPECT_EQ(comparison(), 0) << "it was not told to look for one";
    DestroyNow(loader->sceneObject());
    // The replacement is read from JSON with the check already on; the first loader, under the
    // same panel, kept a comparison of 0 without it.
    loader = ObjectFromJson(
                 R"({"components": [{"type": "PrefabLoader", "fields": {"m_CheckModelStencil": true}}]})")
                 ->GetComponent<PrefabLoader>();
    // Show works through the Lua global, which still points at the destroyed loader until it is
    // set again.
    LuaState::Set("loader", loader);
    loader->transform()->SetParent(panel->transform());
    Show("b.prefab");
    EXPECT_EQ(comparison(), 3);
}

TEST_F(PrefabLoaderTest, StencilCopiesOfMaterialsAreShared)
{
    const Ref<Material> original = New<Material>();
    original->setName("wood");
    // Id 0 needs no copy, so the original comes straight back and there is nothing to remove
    // later.
    EXPECT_EQ(ModelStencilMaterial::Add(original, 0, CompareFunction::Equal), original);
    const Ref<Material> copy = ModelStencilMaterial::Add(original, 2, CompareFunction::Equal);
    EXPECT_EQ(copy->name(), "Model Stencil Id:2 Comp:Equal (wood)");
    // The same material, id and comparison give the same copy and count as a second use.
    EXPECT_EQ(ModelStencilMaterial::Add(original, 2, CompareFunction::Equal), copy);
    // Two uses take two removals: the copy outlives the first, both give back the original, and a
    // third finds nothing to release.
    EXPECT_EQ(ModelStencilMaterial::Remove(copy), original);
    EXPECT_TRUE(copy);
    EXPECT_EQ(ModelStencilMaterial::Remove(copy), original);
    EXPECT_EQ(ModelStencilMaterial::Remove(copy), nullptr);
}
