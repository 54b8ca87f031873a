#pragma once

#include "client/gui/base/RectTransformArrays.h"

namespace XGUI
{

/// Shows a number of stars, at positions prepared for each number.
class XStarsGroup : public Component
{
    REGISTERED(XStarsGroup)

public:
    std::int32_t starNum() const { return m_StarNum; }
    void setStarNum(std::int32_t count);

protected:
    void Start() override;

private:
    void Show();
    SceneObject* TakeStar();

    Ref<SceneObject> m_template;
    Ref<SceneObject> emptyBg;                ///< shown when there are no stars
    std::vector<RectTransformArrays> points; ///< for one star, for two, and so on
    std::vector<Ref<SceneObject>> objPools;  ///< unused stars
    std::vector<Ref<SceneObject>> items;
    std::int32_t m_StarNum = 0;
};

} // namespace XGUI
