#pragma once

#include "client/gui/images/XImage.h"
#include "engine/objects/State.h"

namespace XGUI
{

/// Plays the frames of a sprite sheet. All images of a group share one material, so the last settings apply to all.
class XImageSequence : public XImage
{
    REGISTERED(XImageSequence)

public:
    /// Takes effect with `InitMaterial`, like `saturation`.
    std::string groupName;
    float saturation = 1; ///< 1 for full colour

    void InitMaterial();
    /// Sets columns and rows of the sheet, frames per second, and brightness.
    void SetSeqData(int xcount, int ycount, int speed, float luminance);

    static inline State<std::map<std::string, Ref<Material>>> s_Materials; ///< by group

protected:
    void OnEnable() override;
    void Start() override;

private:
    void UpdateMaterial();

    std::int32_t m_XCount = 4;
    std::int32_t m_YCount = 4;
    std::int32_t m_Speed = 15;
    float m_Luminance = 1;
    Ref<Material> m_SeqMaterial;
};

} // namespace XGUI
