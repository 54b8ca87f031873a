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
    c.Field<&ShapeSketch::isOpen>("open");
    c.Field<&ShapeSketch::isSheet>("sheet");
    c.Field<&ShapeSketch::isMirrored>("mirrored");
    c.Field<&ShapeSketch::dye>("dye");
}

REGISTER(SkinSketch)
{
    c.Field<&SkinSketch::slot>("slot");
    c.Field<&SkinSketch::isWorn>("worn");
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
    c.Field<&MotionSketch::isLoop>("loop");
    c.Field<&MotionSketch::isStride>("stride");
    c.Field<&MotionSketch::isLate>("late");
    c.Field<&MotionSketch::poses>("poses");
}

REGISTER(FigureSketch)
{
    c.Field<&FigureSketch::like>("like");
    c.Field<&FigureSketch::size>("size");
    c.Field<&FigureSketch::controller>("controller");
    c.Field<&FigureSketch::palette>("palette");
    c.Field<&FigureSketch::bones>("bones");
    c.Field<&FigureSketch::skins>("skins");
    c.Field<&FigureSketch::motions>("motions");
}

namespace
{
/// The sketch with all that it takes over from others.
nlohmann::json ReadWhole(const std::string& path, int depth = 0)
{
    const Result<std::string> text = Files::ReadText(path);
    if (!text)
        throw JsonError(text.error());
    Result<nlohmann::json> json = ParseJson(*text);
    if (!json)
        throw JsonError(json.error());
    const std::string like = json->value("like", "");
    if (like.empty())
        return *std::move(json);
    if (depth > 8)
        throw JsonError("it is like itself");
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    nlohmann::json whole = ReadWhole(folder + like + std::string(FigureSketch::c_extension), depth + 1);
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
        reader.Read(ReadWhole(path), TypeOf<FigureSketch>(), &sketch);
        std::string name = path.substr(path.rfind('/') + 1);
        name.resize(name.size() - c_extension.size());
        return FigureFiles(sketch, name).Make();
    }
    catch (const std::exception& error)
    {
        return Failure{error.what()};
    }
}
