#pragma once

// For tests that look at pixels. With VIRAD_PICTURES set to a folder, their pictures go there.

#include "engine/device/Drawing.h"
#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/textures/Picture.h"

#include <gtest/gtest.h>

/// Draws for real from now on, on a screen of this size, until `Drawing::layer.close()`.
inline testing::AssertionResult OpenDrawing(int width, int height)
{
    Screen::SetActual(width, height);
    const Result<void> opened = Drawing::layer.open(nullptr);
    return opened ? testing::AssertionSuccess() : testing::AssertionFailure() << opened.error();
}

/// Gives the picture back; by default it is what the screen shows.
inline Ref<Texture> KeepPicture(const std::string& name, Ref<Texture> picture = Graphics::Capture())
{
    if (const char* folder = std::getenv("VIRAD_PICTURES"))
    {
        const std::string png =
            Pictures::EncodePng(picture->width(), picture->height(), picture->pixels(), false);
        EXPECT_TRUE(Files::Write(folder + ('/' + name + ".png"), png));
    }
    return picture;
}
