/*
 * Keeps one frame size for the whole program, at least 1 each way.
 */
#include "engine/rendering/Output.h"

#include <algorithm>

namespace
{
int s_width = 1280, s_height = 720;
}

int Output::width()
{
    return s_width;
}
int Output::height()
{
    return s_height;
}
void Output::SetSize(int width, int height)
{
    s_width = std::max(width, 1);
    s_height = std::max(height, 1);
}
