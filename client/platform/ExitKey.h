#pragma once

namespace ExitKey
{
/// Filled in by what knows the windows: closes the one in front, if there is one, in place of asking whether to exit.
inline bool (*closeWindow)() = nullptr;
} // namespace ExitKey
