#pragma once

#include <string>

/// The texts of the programs: which one a look needs, with its own part switched on.
struct GlSource
{
    std::string vertex;
    std::string fragment;
};

GlSource SourceOf(const std::string& look, bool skinned);
