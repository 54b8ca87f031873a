#pragma once

#include "engine/objects/State.h"
#include "engine/ui/Image.h"

namespace XGUI
{

/// Blurred image. All of them share one material, so the last radius applies to all.
class XBlur : public Image
{
    REGISTERED(XBlur)

public:
    float Radius() const { return m_Radius; }
    void setRadius(float radius);

    static inline State<Ref<Material>> s_BlurMaterial;

protected:
    void Start() override;

private:
    float m_Radius = 3;
};

} // namespace XGUI
