/*
 * Fills three columns of a scene with text samples. Each column has a transform and a counter, and
 * the public methods pick the column, the template and the effect. Outline, shadow and mix samples
 * go through the longer Add, which calls the static one to clone and place a sample and then gives
 * its text a material. The AddDefault methods call the static one alone and add effect components
 * instead. The counter decides where the next sample goes, so it rises with each sample and
 * returns to 0 when its column is cleared.
 */
#include "client/devtools/FontTest.h"

#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"
#include "engine/objects/WrappingSum.h"
#include "engine/ui/Shadow.h"

REGISTER(FontTest, Component)
{
    c.Field<&FontTest::oulineCount>("oulineCount");
    c.Field<&FontTest::underlayCount>("underlayCount");
    c.Field<&FontTest::mixCount>("mixCount");
    c.Field<&FontTest::outlineTrans>("outlineTrans");
    c.Field<&FontTest::shadowTrans>("shadowTrans");
    c.Field<&FontTest::mixrans>("mixrans");
    c.Field<&FontTest::template1>("template1");
    c.Field<&FontTest::template2>("template2");
    c.Field<&FontTest::template3>("template3");
    c.Field<&FontTest::outline1>("outline1");
    c.Field<&FontTest::outline2>("outline2");
    c.Field<&FontTest::shadow1>("shadow1");
    c.Field<&FontTest::shadow2>("shadow2");
    c.Field<&FontTest::mix1>("mix1");
    c.Field<&FontTest::mix2>("mix2");
    c.Operation<&FontTest::AddOutline>("AddOutline");
    c.Operation<&FontTest::AddShadow>("AddShadow");
    c.Operation<&FontTest::AddMix>("AddMix");
    c.Operation<&FontTest::AddDefault1>("AddDefault1");
    c.Operation<&FontTest::AddDefault2>("AddDefault2");
    c.Operation<&FontTest::AddDefault3>("AddDefault3");
    c.Operation<&FontTest::Clear1>("Clear1");
    c.Operation<&FontTest::Clear2>("Clear2");
    c.Operation<&FontTest::Clear3>("Clear3");
}

static Color RandomColor()
{
    const float red = Random::Value(), green = Random::Value();
    // Alpha is fixed at 1, so an effect is never faint by chance.
    return {red, green, Random::Value(), 1};
}

SceneObject* FontTest::Add(Transform* column, std::int32_t& count, const SceneObject* from)
{
    if (!from)
        return nullptr;
    SceneObject* sample = Instantiate(from, column);
    // The copy keeps the rotation of the template, while its position and scale start afresh from
    // those of the column.
    sample->transform()->SetLocal(c_zero, sample->transform()->localRotation(), c_one);
    // Samples go down in steps of 20 units: with a count of 0 the first lies at 0, and with a
    // count of 3 the fourth lies at -60. This has to follow SetLocal, which would move the sample
    // back to the start of the column.
    if (RectTransform* rect = RectTransform::Of(sample->transform()))
        rect->setAnchoredPosition({0, -20.0f * static_cast<float>(count)});
    count = WrappingSum(count, 1);
    return sample;
}

void FontTest::Add(Transform* column, std::int32_t& count, const Material* look, bool isNew, bool hasOutline,
                   bool hasShadow) const
{
    const SceneObject* sample = Add(column, count, isNew ? template1 : template2);
    auto* text = sample ? sample->GetComponent<XGUI::XTextMesh>() : nullptr;
    // A sample whose template has no text, or for which there is no look, stays in the column as
    // cloned and has already been counted.
    if (!text || !look)
        return;
    // The sample gets a material of its own. Keywords and colours set on the shared look would
    // show in the other samples that use it.
    Ref<Material> material = look->Copy();
    if (hasOutline)
    {
        material->EnableKeyword("OUTLINE_ON");
        material->SetColor("_OutlineColor", RandomColor());
        material->SetFloat("_OutlineWidth", 1);
        if (isNew)
            material->SetFloat("_OutlineWidthEX", 1);
    }
    if (hasShadow)
    {
        material->EnableKeyword("UNDERLAY_ON");
        material->SetColor("_UnderlayColor", RandomColor());
        if (isNew)
        {
            material->SetFloat("_UnderlayDirection", static_cast<float>(Random::Range(0, 320)));
            material->SetFloat("_UnderlayWidth", Random::Range(0.5f, 1.0f));
        }
    }
    text->setFontMaterial(material);
}

void FontTest::AddOutline(bool isNew)
{
    Add(outlineTrans, oulineCount, isNew ? outline1 : outline2, isNew, true, false);
}

void FontTest::AddShadow(bool isNew)
{
    Add(shadowTrans, underlayCount, isNew ? shadow1 : shadow2, isNew, false, true);
}

void FontTest::AddMix(bool isNew)
{
    Add(mixrans, mixCount, isNew ? mix1 : mix2, isNew, true, true);
}

void FontTest::AddDefault1()
{
    if (SceneObject* sample = Add(outlineTrans, oulineCount, template3))
        sample->AddComponent<Outline>()->setEffectColor(RandomColor());
}

void FontTest::AddDefault2()
{
    if (SceneObject* sample = Add(shadowTrans, underlayCount, template3))
        sample->AddComponent<Shadow>()->setEffectColor(RandomColor());
}

void FontTest::AddDefault3()
{
    SceneObject* sample = Add(mixrans, mixCount, template3);
    // Two shadows on the same object, each with its own random colour. The test of the sample in
    // the condition skips the loop when there is no template.
    for (int i = 0; sample && i < 2; ++i)
        sample->AddComponent<Shadow>()->setEffectColor(RandomColor());
}

void FontTest::Clear(const Transform* column, std::int32_t& count)
{
    // DestroyNow is needed here because the loop waits for the number of children to fall. If the
    // child stayed until later in the frame, child 0 would be the same one again and the loop
    // would not end.
    while (column && column->childCount() > 0)
        DestroyNow(column->GetChild(0)->sceneObject());
    count = 0;
}

void FontTest::Clear1()
{
    Clear(outlineTrans, oulineCount);
}

void FontTest::Clear2()
{
    Clear(shadowTrans, underlayCount);
}

void FontTest::Clear3()
{
    Clear(mixrans, mixCount);
}
