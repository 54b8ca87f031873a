#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Math.h"

/// A bone at rest. One whose name holds " L " has a twin " R " on the other side.
struct BoneSketch
{
    std::string name;
    std::string in; ///< the bone that carries it; the figure itself without one
    Vector3 at{0};  ///< from that bone
    Vector3 turn{0};

    REGISTERED_VALUE(BoneSketch)
};

/// A tube through rings, or a ball, in the figure's space: y up, its face towards z, its left at -x.
struct ShapeSketch
{
    std::vector<std::string> bones;        ///< that move it; each part follows those near it
    std::vector<std::string> colors;       ///< of the palette, from the first ring to the last
    std::vector<std::vector<float>> rings; ///< x, y, z, and the half widths sideways and forwards
    Vector3 at{0};                         ///< of a ball
    Vector3 ball{0};                       ///< its half sizes
    Vector3 turn{0};                       ///< of a ball
    int sides = 8;
    int steps = 0;         ///< rings between two that are given, on a smooth line; of a ball, all its rings
    Vector2 arc{0, 360};   ///< degrees from the front over the right; part of the way leaves it open
    float square = 0;      ///< 0 is round, 1 a box
    bool smooth = false;   ///< without edges
    bool open = false;     ///< without lids
    bool sheet = false;    ///< seen from both sides
    bool mirrored = false; ///< there is a second one on the other side
    std::string dye;       ///< "R", "G" or "B" takes that colour of a dyed figure

    REGISTERED_VALUE(ShapeSketch)
};

/// A mesh that the figure wears.
struct SkinSketch
{
    std::string slot = "skin_body"; ///< the skeleton's child that shows it
    bool worn = true;               ///< by the figure that comes ready dressed
    std::string material;           ///< a file; the plain one for people when left out
    std::vector<ShapeSketch> shapes;

    REGISTERED_VALUE(SkinSketch)
};

/// How the bones lie at one moment.
struct PoseSketch
{
    float at = 0;                         ///< share of the motion
    std::map<std::string, Vector3> turns; ///< degrees from their rest; all others rest
    std::map<std::string, Vector3> moves;

    REGISTERED_VALUE(PoseSketch)
};

struct MotionSketch
{
    float seconds = 1;
    bool loop = false;
    bool stride = false; ///< the poses are one step; the other foot's follows by itself
    bool late = false;   ///< the controller's slot stays empty until someone loads the clip
    std::vector<PoseSketch> poses;

    REGISTERED_VALUE(MotionSketch)
};

/// A file that a sketch has become.
struct DrawnFile
{
    std::string name;
    std::string bytes;
};

/// A person, a beast or a thing with its skeleton, what it can wear and how it moves.
///
/// "hero.figure.sketch" gives the templates "hero_skl.prefab", which is the skeleton alone, and "hero_tpose.prefab",
/// which is dressed; a mesh and a template for each skin, and a clip "hero_NAME.anim" for each motion.
struct FigureSketch
{
    std::string
        like; ///< another figure's sketch beside this one, from which this one takes all that it leaves out
    std::string controller; ///< that the dressed figure plays
    std::map<std::string, Vector3> palette;
    std::vector<BoneSketch> bones;
    std::map<std::string, SkinSketch> skins; ///< by the names of their templates
    std::map<std::string, MotionSketch> motions;
    std::string
        mover; ///< the figure whose clips it plays: itself, unless its bones and motions are another's

    REGISTERED_VALUE(FigureSketch)

    static constexpr std::string_view c_extension = ".figure.sketch";

    static Result<std::vector<DrawnFile>> Draw(const std::string& path);
};
