#pragma once

#include "client/scene/camera/MMOCamera.h"

/// Keeps the world's camera from standing half in the water, and tells when it dips in and comes out.
class CameraHitWater : public Component
{
    REGISTERED(CameraHitWater)

public:
    bool islimit = false;   ///< it may not come near the water at all
    bool isloading = false; ///< the view stays as it is
    float upWaterDis = 1;   ///< how high above the water it counts as out again
    Action<bool /*isUnderWater*/> onChange;

    bool isUnderWater() const { return m_isUnderWater; }

protected:
    void Start() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override { onChange = nullptr; }

private:
    void SetUnderWater(bool isUnder);
    void RaisePitch(float degrees);

    Ref<MMOCamera> m_rig; ///< that it belongs to
    bool m_isUnderWater = false;
};
