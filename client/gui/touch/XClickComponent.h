#pragma once

#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

namespace XGUI
{

/// Reports clicks outside a panel, so that it can be closed.
class XClickComponent : public Component
{
    REGISTERED(XClickComponent)

public:
    using CloseEventLua = Event<>;

    bool IsEnable = false;
    CloseEventLua* closeFunc() const { return m_closeFunc; }
    /// Adds an object in which clicks count as inside, too.
    void AddIngoreList(Ref<SceneObject> object) { m_IngoreList.push_back(std::move(object)); }
    const std::vector<Ref<SceneObject>>& ingoreList() const { return m_IngoreList; }

protected:
    void Update() override;
    void OnDestroy() override { m_IngoreList.clear(); }

private:
    bool IsInside(const SceneObject& object) const;

    Ref<CloseEventLua> m_closeFunc = New<CloseEventLua>();
    std::vector<Ref<SceneObject>> m_IngoreList;
};

} // namespace XGUI
