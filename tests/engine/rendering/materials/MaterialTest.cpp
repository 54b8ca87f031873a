/*
 * Checks how materials hold and hand out their values. Some tests follow ownership: which
 * renderers share a material and when one of them gets a copy. Others set one property in several
 * places, draw a frame and read the value the recorded draw ended up with. The rest covers
 * blending, overrides that lie over a material's own values, and finding shaders by name. A change
 * reaches the recorded draws with the next Step(), so each look at a draw needs a step before it.
 */
#include "engine/rendering/materials/PropertyOverrides.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/materials/ShaderTable.h"
#include "tests/engine/rendering/RenderFixture.h"

class MaterialTest : public RenderTest
{
};

TEST_F(MaterialTest, OwnMaterialsAreCopiesMadeOnce)
{
    Ref<Material> original = Lit();
    original->setName("body");
    auto* one = AddCube("one", {}, original);
    auto* other = AddCube("other", {}, original);
    EXPECT_EQ(one->sharedMaterial(), original);
    // Asking for material() puts a copy into this renderer's list, so sharedMaterial() returns the
    // copy from then on, while "other" goes on with the original.
    Ref<Material> own = one->material();
    EXPECT_NE(own, original);
    EXPECT_TRUE(own->name().starts_with("body"));
    EXPECT_EQ(one->material(), own);
    EXPECT_EQ(one->sharedMaterial(), own) << "there is one list only";
    EXPECT_EQ(other->sharedMaterial(), original);

    // A list that holds own copies and new entries copies the new ones alone.
    one->setSharedMaterials({own, original});
    auto again = one->materials();
    EXPECT_EQ(again[0], own);
    EXPECT_NE(again[1], original);

    // A copy of the object refers to the same materials until it wants its own.
    auto* clone = Instantiate(one->sceneObject())->GetComponent<MeshRenderer>();
    EXPECT_EQ(clone->sharedMaterial(), own);
    EXPECT_NE(clone->material(), own);

    one->setSharedMaterials({});
    EXPECT_TRUE(own) << "whoever still shows the copy keeps it";
}

TEST_F(MaterialTest, ValuesAreFoundInBlockMaterialGlobalsAndDefaults)
{
    AddCamera("camera");
    auto* renderer = AddCube("cube");
    Material* material = renderer->sharedMaterial();
    PropertyId id("_Cull"); // declared with the default 2
    // Draws a frame and reads what the draw used. This can differ from the answer of the material,
    // which knows nothing of blocks and globals.
    auto seen = [&]
    {
        Step();
        return Find(RecordedStep::Draw, "cube").GetFloat(id);
    };
    EXPECT_EQ(seen(), 2);
    EXPECT_EQ(material->GetFloat(id), 2);
    ShaderGlobals::SetFloat(id, 5);
    EXPECT_EQ(seen(), 5);
    EXPECT_EQ(material->GetFloat(id), 2) << "a material does not answer for the globals";
    material->SetInt(id, 1);
    EXPECT_EQ(seen(), 1);
    EXPECT_EQ(material->GetFloat(id), 1) << "ints and floats share their place";
    Ref<PropertyBlock> block = New<PropertyBlock>();
    block->SetFloat(id, 0);
    EXPECT_EQ(seen(), 1) << "a block means nothing until it is set";
    renderer->SetPropertyBlock(block);
    // The renderer took over the values when the block was set. The 7 written afterwards does not
    // reach the draw, and GetPropertyBlock() replaces it with the 0 that the renderer holds.
    block->SetFloat(id, 7);
    EXPECT_EQ(seen(), 0);
    renderer->GetPropertyBlock(*block);
    EXPECT_EQ(block->GetFloat(id), 0);
    renderer->SetPropertyBlock(nullptr);
    EXPECT_EQ(seen(), 1);
}

TEST_F(MaterialTest, ValuesOutliveTheirShaderAndBlendAsOne)
{
    Ref<Material> a = Lit(), b = Lit();
    a->SetColor("_Color", {0, 0, 0, 1});
    b->SetColor("_Color", {1, 1, 1, 1});
    b->SetFloat("_Extra", 4);
    a->SetFloat("_OnlyHere", 1);
    a->setShader(Shader::Find("Hidden/Internal-Colored"));
    EXPECT_EQ(a->GetFloat("_OnlyHere"), 1);
    EXPECT_FALSE(a->HasProperty("_OnlyHere"));
    EXPECT_TRUE(a->HasProperty("_Color"));
    // A number that one side lacks counts as 0: "_Extra" goes half way from 0 to 4 and becomes 2,
    // "_OnlyHere" goes half way from 1 to 0.
    a->Lerp(*a, *b, 0.5f); // into one of the two
    EXPECT_EQ(a->color(), (Color{0.5f, 0.5f, 0.5f, 1}));
    EXPECT_EQ(a->GetFloat("_Extra"), 2);
    EXPECT_EQ(a->GetFloat("_OnlyHere"), 0.5f);
    a->Lerp(*a, *b, 9);
    EXPECT_EQ(a->color(), c_white) << "the factor is clamped";
    a->setRenderQueue(3100);
    EXPECT_EQ(a->renderQueue(), 3100);
    // A negative queue gives up the material's own one, and the 3000 of the shader applies again.
    a->setRenderQueue(-1);
    EXPECT_EQ(a->renderQueue(), 3000);
}

TEST_F(MaterialTest, AnOverriddenValueReturnsToWhatHasBeenSetMeanwhile)
{
    AddCamera("camera");
    Material* sky = AddCube("cube")->sharedMaterial();
    const auto story = New<Counted>(), flash = New<Counted>();
    const PropertyId cull("_Cull"), color("_Color");
    sky->SetColor(color, c_white);
    // At half weight the override mixes 0 with the 2 beneath it, which gives 1.
    PropertyOverrides::Set(*story, sky, cull, 0.0f, 0.5f); // the shader's default is 2
    PropertyOverrides::Set(*story, sky, color, c_black);
    EXPECT_EQ(sky->GetFloat(cull), 1);
    Step();
    EXPECT_EQ(Find(RecordedStep::Draw, "cube").GetFloat(cull), 1);

    // The scene's look goes on changing beneath, and copies know nothing of the story.
    Ref<Material> night = Lit();
    night->SetColor(color, {0, 0, 1, 1});
    // Lerp changes the colour under the override: white and blue meet at (0.5, 0.5, 1). The
    // material still shows black, but its copy gets the colour beneath.
    sky->Lerp(*sky, *night, 0.5f);
    EXPECT_EQ(sky->color(), c_black);
    EXPECT_EQ(sky->Copy()->color(), (Color{0.5f, 0.5f, 1, 1}));
    sky->CopyPropertiesFrom(*night);
    // The second owner's override lies over the first, so releasing the first leaves red in place.
    PropertyOverrides::Set(*flash, sky, color, {1, 0, 0, 1});
    PropertyOverrides::Release(*story);
    EXPECT_EQ(sky->color(), (Color{1, 0, 0, 1}));
    // Copying a material onto itself must not turn the red override into its own colour, or blue
    // would not return after the release.
    sky->CopyPropertiesFrom(*sky);
    PropertyOverrides::Release(*flash);
    EXPECT_EQ(sky->color(), (Color{0, 0, 1, 1}));
    EXPECT_EQ(sky->GetFloat(cull), 2);
    // Half black over blue is (0, 0, 0.5), and Keep() leaves that mixture standing.
    PropertyOverrides::Set(*story, sky, color, c_black, 0.5f);
    PropertyOverrides::Keep(*story);
    EXPECT_EQ(sky->color(), (Color{0, 0, 0.5f, 1}));
}

TEST_F(MaterialTest, ShadersAreFoundOnceABundleBringsThem)
{
    const char* name = "X_Shader/C_Charactar/PBR/StandardXray";
    EXPECT_FALSE(Shader::Find(name));
    EXPECT_TRUE(Shader::Find("Hidden/Internal-Colored"));
    Ref<Shader> brought = New<Shader>();
    brought->setName(name);
    brought->OnAfterRead();
    EXPECT_EQ(Shader::Find(name), brought);
    EXPECT_TRUE(brought->HasProperty("_FadeParameter"));
    DestroyNow(brought);
    EXPECT_FALSE(Shader::Find(name));
    for (const ShaderEntry& entry : ShaderEntries())
    {
        // If two entries had the same name, the search could return the address of just one of
        // them, and the comparison would fail for the other.
        EXPECT_EQ(FindShaderEntry(entry.name), &entry) << entry.name << " is listed twice";
        EXPECT_FALSE(entry.program.empty());
    }
}
