/*
 * Reads a figure's sketch from JSON and has FigureFiles draw it. A sketch may be like another, so
 * ReadWithBases first merges the JSON of the whole chain, and only the result is read into the
 * registered structs; merged later, the defaults of left out fields would hide what was taken
 * over. Failures travel as exceptions up to Draw, which returns them as a Failure.
 */
#include "tools/studio/FigureSketch.h"

#include "engine/assets/JsonReader.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/objects/Register.h"
#include "tools/studio/FigureFiles.h"

#include <nlohmann/json.hpp>

REGISTER(BoneSketch)
{
    c.Field<&BoneSketch::name>("name");
    c.Field<&BoneSketch::in>("in");
    c.Field<&BoneSketch::at>("at");
    c.Field<&BoneSketch::turn>("turn");
}

REGISTER(ShapeSketch)
{
    c.Field<&ShapeSketch::bones>("bones");
    c.Field<&ShapeSketch::colors>("colors");
    c.Field<&ShapeSketch::rings>("rings");
    c.Field<&ShapeSketch::at>("at");
    c.Field<&ShapeSketch::ball>("ball");
    c.Field<&ShapeSketch::turn>("turn");
    c.Field<&ShapeSketch::sides>("sides");
    c.Field<&ShapeSketch::steps>("steps");
    c.Field<&ShapeSketch::arc>("arc");
    c.Field<&ShapeSketch::square>("square");
    c.Field<&ShapeSketch::smooth>("smooth");
    c.Field<&ShapeSketch::open>("open");
    c.Field<&ShapeSketch::sheet>("sheet");
    c.Field<&ShapeSketch::mirrored>("mirrored");
    c.Field<&ShapeSketch::dye>("dye");
}

REGISTER(SkinSketch)
{
    c.Field<&SkinSketch::slot>("slot");
    c.Field<&SkinSketch::worn>("worn");
    c.Field<&SkinSketch::material>("material");
    c.Field<&SkinSketch::shapes>("shapes");
}

REGISTER(PoseSketch)
{
    c.Field<&PoseSketch::at>("at");
    c.Field<&PoseSketch::turns>("turns");
    c.Field<&PoseSketch::moves>("moves");
}

REGISTER(MotionSketch)
{
    c.Field<&MotionSketch::seconds>("seconds");
    c.Field<&MotionSketch::loop>("loop");
    c.Field<&MotionSketch::stride>("stride");
    c.Field<&MotionSketch::late>("late");
    c.Field<&MotionSketch::poses>("poses");
}

// The mover has no key here, as ReadWithBases works it out.
REGISTER(FigureSketch)
{
    c.Field<&FigureSketch::like>("like");
    c.Field<&FigureSketch::controller>("controller");
    c.Field<&FigureSketch::palette>("palette");
    c.Field<&FigureSketch::bones>("bones");
    c.Field<&FigureSketch::skins>("skins");
    c.Field<&FigureSketch::motions>("motions");
}

namespace
{
/// The sketch with all that it takes over from others. `mover` becomes the one that its motions are from.
nlohmann::json ReadWithBases(const std::string& folder, const std::string& name, std::string& mover,
                             int depth = 0)
{
    const Result<std::string> text = Files::ReadText(folder + name + std::string(FigureSketch::c_extension));
    if (!text)
        throw JsonError(text.error());
    Result<nlohmann::json> json = ParseJson(*text);
    if (!json)
        throw JsonError(json.error());
    constexpr int c_deepest = 8;
    // The sketch and eight bases in a row pass. A circle reaches depth 9 and ends here instead of
    // recursing without end.
    if (depth > c_deepest)
        throw JsonError("like: the figure \"" + name + "\" is like itself");
    const std::string like = json->value("like", "");
    if (like.empty())
    {
        mover = name;
        return *std::move(json);
    }
    nlohmann::json whole = ReadWithBases(folder, like, mover, depth + 1);
    // The chain is unwound from its base, so the last to bring bones or motions wins. A "hero"
    // like "person" that changes only skins keeps "person" as its mover.
    if (json->contains("bones") || json->contains("motions"))
        mover = name;
    // Objects merge key by key, a null removes a key, and arrays are replaced whole: one motion
    // can be changed alone, but "bones" must be given complete.
    whole.merge_patch(*json);
    return whole;
}
} // namespace

Result<std::vector<DrawnFile>> FigureSketch::Draw(const std::string& path)
{
    try
    {
        FigureSketch sketch;
        JsonReader reader;
        reader.refuseUnknown = true;
        // Without a slash, rfind gives npos and adding 1 wraps to 0, so the folder is empty. The
        // path has to end with the extension, which is cut off by length alone.
        const std::size_t folder = path.rfind('/') + 1;
        const std::string name = path.substr(folder, path.size() - folder - c_extension.size());
        reader.Read(ReadWithBases(path.substr(0, folder), name, sketch.mover), TypeOf<FigureSketch>(),
                    &sketch);
        return FigureFiles(sketch, name).Make();
    }
    catch (const std::exception& error)
    {
        return Failure{error.what()};
    }
}
