#pragma once

#include "engine/objects/State.h"
#include "engine/ui/Graphic.h"

namespace XGUI
{

/// Moves or fades a graphic by its shader. All graphics of a group share one material, so values apply to all of
/// them.
class XSimpleTween : public Component
{
    REGISTERED(XSimpleTween)

public:
    enum class TweenType : std::int32_t
    {
        MoveX = 0,
        MoveY = 1,
        Fade = 2
    };

    static inline State<std::map<std::string, Ref<Material>>> s_Materials; ///< by group

    std::string GroupName;
    /// The one on its object.
    Graphic* graphic() const { return GetComponent<Graphic>(); }

    float speedMove() const { return m_SpeedMove; }
    void setSpeedMove(float speed) { Set(m_SpeedMove, speed, "_SpeedMove"); }
    float speedFade() const { return m_SpeedFade; }
    void setSpeedFade(float speed) { Set(m_SpeedFade, speed, "_SpeedFade"); }
    float offsetX() const { return m_OffsetX; }
    void setOffsetX(float offset) { Set(m_OffsetX, offset, "_ArangeX"); }
    float offsetY() const { return m_OffsetY; }
    void setOffsetY(float offset) { Set(m_OffsetY, offset, "_ArangeY"); }
    float frequency() const { return m_Frequency; }
    void setFrequency(float frequency) { Set(m_Frequency, frequency, "_Frequency"); }
    /// Kind of animation. Changing it stops the other kind.
    TweenType tweenType() const { return m_TweenType; }
    void setTweenType(TweenType type);

    void InitMaterial();

protected:
    void Start() override { InitMaterial(); }

private:
    void Set(float& field, float value, const char* property);
    void TakeMaterial();
    void UpdateMaterial();

    Ref<Material> material;
    TweenType m_TweenType = TweenType::MoveX;
    bool m_IncludeChild = true; ///< whether it applies to all graphics below, too
    float m_OffsetX = 0;
    float m_OffsetY = 0;
    float m_SpeedMove = 0;
    float m_SpeedFade = 0;
    float m_Frequency = 0;
};

} // namespace XGUI

ENUMERATION(XGUI::XSimpleTween::TweenType)
