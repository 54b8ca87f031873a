#pragma once

#include <string>

/// The texts of the programs: which one a look needs, with its own part switched on.
struct GlSource
{
    std::string vertex;
    std::string fragment;
};

/// What some draws of a look need and others don't. Each is a form of the program of its own, since many devices
/// carry out what a text holds whether it counts or not.
namespace GlExtra
{
enum : int
{
    Skinned = 1,
    Wet = 2,
    Snowy = 4,
    Mirroring = 8, ///< shows a mirror's picture
    Affected = 16, ///< frozen, struck, shining, coming or going
    Dyed = 32,
    Lit = 64,   ///< by lamps
    Many = 128, ///< the same shape at many places
    c_forms = 256
};
}

/// Those that make a difference to the look.
int ExtrasOf(const std::string& look);
GlSource SourceOf(const std::string& look, int extras);
