#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/materials/Material.h"

/// Puts samples of text effects side by side in a test scene: outlines, shadows and both, out of two shaders or
/// out of the interface's own effects. Buttons of the scene call it.
class FontTest : public Component
{
    REGISTERED(FontTest)

public:
    // Samples in each column.
    std::int32_t oulineCount = 0;
    std::int32_t underlayCount = 0;
    std::int32_t mixCount = 0;

    // The columns.
    Ref<Transform> outlineTrans;
    Ref<Transform> shadowTrans;
    Ref<Transform> mixrans;

    // What a sample is a copy of: for the newer shader, the older one, and the interface's effects.
    Ref<SceneObject> template1;
    Ref<SceneObject> template2;
    Ref<SceneObject> template3;

    // Looks to begin with, for the newer and the older shader.
    Ref<Material> outline1, outline2;
    Ref<Material> shadow1, shadow2;
    Ref<Material> mix1, mix2;

    void AddOutline(bool isNew);
    void AddShadow(bool isNew);
    void AddMix(bool isNew);
    void AddDefault1();
    void AddDefault2();
    void AddDefault3();
    void Clear1();
    void Clear2();
    void Clear3();

private:
    /// A new sample under the last one; none without a template.
    static SceneObject* Add(Transform* column, std::int32_t& count, const SceneObject* from);
    /// One with a copy of the look, with a random colour for each effect.
    void Add(Transform* column, std::int32_t& count, const Material* look, bool isNew, bool hasOutline,
             bool hasShadow) const;
    static void Clear(const Transform* column, std::int32_t& count);
};
