#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

class XImageGroup;

/// Makes the image on its object a member of a group.
class XImageNode : public Component
{
    REGISTERED(XImageNode)

public:
    Ref<XImageGroup> imageGroup;
    std::string imageName; ///< of the sprite, without suffix and extension
    Ref<XImage> image;

    /// "name_suffix.png" if there is such a sprite, else "name.png". Without a suffix nothing changes.
    void ShowVariant(const std::string& suffix);

protected:
    void OnCreate() override;
};

} // namespace XGUI
