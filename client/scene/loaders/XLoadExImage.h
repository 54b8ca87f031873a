#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/Image.h"

/// Loads an image file of the device, and shows it or passes it to a callback.
class XLoadExImage : public Component
{
    REGISTERED(XLoadExImage)

public:
    Action<Texture*> loadComplete;
    Ref<Image> loadImage; ///< may be null

    /// Replaces a running load.
    void StartLoadImage(const std::optional<std::string>& imagePath);

private:
    Ref<Routine> Load(std::string address);
};
