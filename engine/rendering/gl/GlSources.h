#pragma once

#include <string>
#include <vector>

/// Shader sources: the vertex and the fragment shader of a variant.
struct GlSource
{
    std::string vertex;
    std::string fragment;
};

/// Features that some draws of a shader variant need and others don't. Each combination is compiled as a program of
/// its own, since many GPUs carry out both sides of a branch.
namespace ShaderFeature
{
enum : int
{
    Skinned = 1,
    Wet = 2,
    Snowy = 4,
    PlanarReflection = 8, ///< samples the texture of a mirror
    Affected = 16,        ///< frozen, hit, shining, appearing or disappearing
    Dyed = 32,
    PointLit = 64,    ///< by point and spot lights
    Instanced = 128,  ///< instancing: one mesh with many matrices
    c_variants = 256, ///< number of combinations
    c_later =
        Wet | Snowy | PlanarReflection | Affected | PointLit ///< what a thing can do without for a moment
};
}

/// Features that the variant supports.
int ShaderFeaturesOf(const std::string& variant);
/// The same without some that a thing can do without for a moment: the least missed first. A lamp that lights a little
/// later is hardly seen, but snow that goes meanwhile is.
std::vector<int> SimplerFeatures(int features);
GlSource SourceOf(const std::string& variant, int features);
