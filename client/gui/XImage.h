#pragma once

#include "engine/ui/Image.h"

namespace XGUI
{

/// The image of every view: its sprite arrives by asset name.
class XImage : public Image
{
    REGISTERED(XImage)

public:
    const std::string& spriteAssetName() const { return m_SpriteAssetName; }
    void setSpriteAssetName(const std::string& name);

private:
    std::string m_SpriteAssetName;
};

} // namespace XGUI
