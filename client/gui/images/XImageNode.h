#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

class XImageGroup;

/// Makes the image on its object a member of an image group.
class XImageNode : public Component
{
    REGISTERED(XImageNode)

public:
    Ref<XImageGroup> imageGroup;
    std::string imageName; ///< name of the sprite, without suffix and extension
    Ref<XImage> image;

    /// Shows "name_suffix.png" if there is such a sprite, otherwise "name.png". Does nothing without a suffix.
    void ShowVariant(const std::string& suffix);

protected:
    void OnCreate() override;
};

} // namespace XGUI
