#pragma once

/// Builds for the authors of characters check more of their work.
#ifdef VIRAD_EDITOR
constexpr bool c_isEditorBuild = true;
#else
constexpr bool c_isEditorBuild = false;
#endif
