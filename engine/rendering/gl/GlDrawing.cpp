// Registers the OpenGL device as the program's rendering layer.

#include "engine/assets/AssetPreparation.h"
#include "engine/device/Drawing.h"
#include "engine/io/Files.h"
#include "engine/objects/AtStart.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/gl/GlDevice.h"
#include "engine/rendering/textures/Picture.h"

namespace
{
Result<void> Open(SDL_Window* window)
{
    // A failed open returns the context's error before any device is set.
    Result<std::unique_ptr<GlContext>> context = GlContext::Open(window);
    if (!context)
        return Failure{context.error()};
    Graphics::SetDevice(std::make_unique<GlDevice>(*std::move(context)));
    return {};
}

Result<void> SavePicture(const std::string& file)
{
    const Files::Privilege own; // whoever started the program has named the file
    return Files::Write(file, Pictures::EncodePng(*Graphics::Capture()));
}

bool IsReady()
{
    // With another kind of device the cast gives null; there are no OpenGL programs to wait for
    // then, so the answer is true.
    auto* device = dynamic_cast<GlDevice*>(&Graphics::device());
    return !device || device->isWarm();
}

// The functions above are private to this file, so they are reached only through the check and the
// three hooks handed over here.
const AtStart s_joined = []
{
    AssetPreparation::AddCheck(&IsReady);
    Drawing::layer = {
        .open = &Open, .close = [] { Graphics::SetDevice(nullptr); }, .savePicture = &SavePicture};
};
} // namespace
