#pragma once

#include "client/gui/images/XImageGroupStructure.h"
#include "engine/objects/Component.h"

namespace XGUI
{

/// Switches all its images to another variant of their sprites, by a suffix of their names.
class XImageGroup : public Component
{
    REGISTERED(XImageGroup)

public:
    const std::string& nameSuffix() const { return m_nameSuffix; }
    /// Suffix of the sprites. Empty: the images stay as they are.
    void setNameSuffix(const std::string& suffix);

    void RegisterGroup(XImageNode& node);
    bool ContainNode(const XImageNode& node);
    /// Loads the variants again.
    void ChangeImageSuffix();

protected:
    void OnDestroy() override { m_Objects.m_EngineObjects.clear(); }

private:
    std::string m_nameSuffix;
    XImageGroupStructure m_Objects;
};

} // namespace XGUI
