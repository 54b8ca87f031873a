#pragma once

/// Size of the picture that a frame makes, in pixels.
namespace Output
{
int width();
int height();
void SetSize(int width, int height);
} // namespace Output
