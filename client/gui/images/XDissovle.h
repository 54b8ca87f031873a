#pragma once

#include "engine/rendering/textures/Sprite.h"
#include "engine/ui/MeshEffect.h"

class Tween;

namespace XGUI
{

/// Dissolves its graphic along the brightness of a pattern.
class XDissovle : public MeshEffect
{
    REGISTERED(XDissovle)

public:
    Sprite* pSprite() const { return sprite; } ///< pattern
    void setPSprite(Ref<Sprite> pattern);
    Color pDissolvEdgeColor() const { return DissolvEdgeColor; }
    void setPDissolvEdgeColor(Color color);
    Color pEdgeColor() const { return EdgeColor; }
    void setPEdgeColor(Color color);
    float pDissolveFactor1() const { return DissolveFactor1; }
    void setPDissolveFactor1(float factor);
    float pDissolveFactor2() const { return DissolveFactor2; }
    void setPDissolveFactor2(float factor);

    float duration = 1; ///< in seconds
    /// Whether it dissolves. Starts again whenever it is switched on.
    bool isOn() const { return m_IsOn; }
    void setIsOn(bool on);

    void ModifyMesh(GraphicMesh& mesh) override;

protected:
    void Start() override;
    void OnDestroy() override { StopTween(); }

private:
    void ShowState();
    void StopTween();

    Ref<Sprite> sprite;
    Color DissolvEdgeColor{0, 0, 0, 0};
    Color EdgeColor{0, 0, 0, 0};
    float DissolveFactor1 = 0;
    float DissolveFactor2 = 0;
    bool m_IsOn = false;
    Ref<Material> material; ///< null without the shader
    Ref<Tween> tween;
};

} // namespace XGUI
