#pragma once

#include "client/avatar/looks/BlendedMaterials.h"
#include "client/avatar/parts/XAvatarPart.h"
#include "client/core/LatestRequest.h"

namespace RirUdero
{

/// Sits on a part's model and changes its materials for effects that need others, or others' settings. One effect at a
/// time: the next one first puts back what the last one changed.
class XAvatarPartMaterialAnimation : public Component
{
    REGISTERED(XAvatarPartMaterialAnimation)

public:
    /// The part serves as the owner from now on.
    void Bind(XAvatarPart* owner) { m_Part = owner; }
    /// The model goes: everything is put back.
    void Clear();

    /// To 0 it ends hidden, or without its model. Below 1 it stays transparent.
    void Fade(float value, float time, float delay, bool removePart);
    /// For a model that arrives on a half transparent body. False when another effect is at work on it.
    bool StayTransparent();
    /// Above 0 it dissolves and ends hidden, otherwise it appears.
    void Dissolve(float value, float time, float delay);
    void Frozen(bool sign);
    void Paralysis(bool sign);
    void Shining(bool sign, Color ShiningColor, float ShiningStrength, Color UpShiningColor,
                 float ShiningUpIntensity);
    void Invisible(bool sign);
    // For plain meshes.
    void MeshInvisible(bool sign);
    void Perspective_InvisibleAnimation(bool sign); ///< seen through walls

    void ResetMaterial();
    /// The renderer's own materials, also while an effect shows others.
    const XAvatarPart::Materials& MaterialsOf(SkinnedMeshRenderer& renderer) const;

    /// Another skin is put on: the effect leaves before and comes back on the new materials.
    void Suspend() { Undo(); }
    void Resume()
    {
        Apply();
        ShowFeatures();
    }
    /// A model is ordered: it takes the place of one that fades in order to go. False when none does.
    bool ExpectNext()
    {
        if (m_Outcome == Outcome::Removed)
            m_Outcome = Outcome::Replaced;
        return m_Outcome == Outcome::Replaced;
    }
    /// Ends a fade after which the model would be gone. Returns whether there was one.
    bool StopLeaving();
    /// What says how the present effects look, and how far they have come.
    void CopyValues(const PropertyValues& from, PropertyValues& to) const;

protected:
    void OnDisable() override;

private:
    enum class AnimType : std::uint8_t
    {
        None,
        Fade,
        Dissolve,
        Invisible
    };
    struct RenderInfo
    {
        Ref<SkinnedMeshRenderer> renderer;
        std::vector<Ref<Material>> materials;
    };

    using Look = std::function<void(Material&)>;
    /// Of the characters' shader, on what is worn and on what comes next.
    struct Feature
    {
        PropertyId id;
        Look look; ///< what else belongs to it
    };

    /// What becomes of the model when a fade has ended.
    enum class Outcome : std::uint8_t
    {
        Shown,
        Transparent,
        Hidden,
        Removed,
        Replaced
    };

    void Begin(AnimType type);
    void Apply();
    void Undo();
    Ref<Routine> EndFade(float seconds);
    /// Calls for each renderer whose materials change.
    template <class F>
    void ForEachRenderer(F&& visit);
    template <class F>
    void ForEachMaterial(F&& visit);
    template <class F>
    void ForEachMesh(F&& visit);
    /// A feature of the characters' shader.
    void Switch(PropertyId feature, bool on, Look look = {});
    void ShowFeatures();
    bool Reads(const std::string& value) const;

    Weak<XAvatarPart> m_Part;
    AnimType m_AnimType = AnimType::None;
    Outcome m_Outcome = Outcome::Shown;
    LatestRequest m_End; ///< a hidden model's effects end, too
    std::vector<Feature> m_Features;
    BlendedMaterials m_Blended;
    std::vector<RenderInfo> m_Replaced;
    std::vector<std::pair<Ref<Material>, float>> m_CutOut; ///< "_AlphaTexOn" of what is seen through walls
};

} // namespace RirUdero
