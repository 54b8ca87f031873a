#pragma once

#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

namespace XGUI
{

/// Reports clicks outside a panel, so that it can be closed. All of the panel counts as inside, except for a ground
/// that fills the screen.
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
    void OnDisable() override { m_presses.clear(); }
    void OnDestroy() override { m_IngoreList.clear(); }

private:
    bool IsPressInside(int pointerId) const;
    bool IsInside(const SceneObject& object) const;
    static bool FillsScreen(const SceneObject& object);

    Ref<CloseEventLua> m_closeFunc = New<CloseEventLua>();
    std::vector<Ref<SceneObject>> m_IngoreList;
    std::map<int, bool> m_presses; ///< by finger, whether it went down inside
};

} // namespace XGUI
