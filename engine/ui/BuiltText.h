#pragma once

#include "engine/ui/TextLayout.h"

/// Lines of the text whose mesh was built last, for classes that add to it.
const std::vector<TextLine>& LinesOfBuiltText();
