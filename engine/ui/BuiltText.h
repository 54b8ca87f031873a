#pragma once

#include "engine/ui/TextLayout.h"

/// Lines of the text whose mesh was built last, for derived classes that add to the mesh.
const std::vector<TextLine>& LinesOfBuiltText();
