#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/Image.h"

/// Shows a picture file of the device, or hands it to whoever wants it.
class XLoadExImage : public Component
{
    REGISTERED(XLoadExImage)

public:
    Action<Texture*> loadComplete;
    Ref<Image> loadImage; ///< may be none

    /// Takes the place of one that is still being loaded.
    void StartLoadImage(const std::optional<std::string>& imagePath);

private:
    Ref<Routine> Load(std::string address);
};
