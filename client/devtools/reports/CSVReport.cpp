/*
 * Builds a table as one growing text and writes it to a file. Init clears the text and puts in the
 * titles, each CSVLine fills its cells and appends itself with ApplyLine, and Output saves the
 * result. Text, cache, folder and file name prefix are static, so there is one report at a time,
 * shared by all lines. Init therefore has to come before the first line is applied.
 */
#include "client/devtools/reports/CSVReport.h"

#include "client/core/Split.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(CSVReport, Counted)
{
    c.Operation<&CSVReport::Init>("Init", {""});
#define OPERATION(name) c.Operation<&CSVReport::name>(#name)
    OPERATION(WriteTitle);
    OPERATION(ClearCache);
    OPERATION(AnyCache);
    OPERATION(SetFileNamePre);
    OPERATION(Output);
#undef OPERATION
    c.Property<&CSVReport::csvStr>("csvStr");
    c.Property<&CSVReport::lineCount>("lineCount");
}

REGISTER(CSVLine, CSVReport)
{
    c.Constructor<>();
    c.Constructor<std::string, bool>({true});
// The comma appears only when default values follow: SetType is registered by name alone,
// SetFolderName with {""} behind the name.
#define OPERATION(name, ...) c.Operation<&CSVLine::name>(#name __VA_OPT__(, ) __VA_ARGS__)
    OPERATION(SplitPath);
    OPERATION(SetPath);
    OPERATION(SetFolderName, {""});
    OPERATION(SetFileType, {""});
    OPERATION(SetType);
    OPERATION(SetSize);
    OPERATION(SetVert);
    OPERATION(SetTriangle);
    OPERATION(SetMemory);
    OPERATION(SetLength);
    OPERATION(SetCompress);
    OPERATION(SetValue);
    OPERATION(Index);
    OPERATION(GetFolderName);
    OPERATION(ApplyLine, {"", ""});
#undef OPERATION
}

namespace
{
struct Column
{
    const char* key;
    const char* title;
};
// The order here is the order of the titles and of the numbers that Index returns. The last entry
// must stay last, because unknown keys end up there.
constexpr Column c_columns[] = {{"path", "路径"},
                                {"filetype", "文件夹类型"},
                                {"foldername", "文件夹名"},
                                {"type", "类型"},
                                {"texsize", "尺寸"},
                                {"compress", "压缩格式"},
                                {"vert", "顶点"},
                                {"tri", "面数"},
                                {"length", "时长(秒)"},
                                {"memory", "内存(B)"},
                                {"invaild", ""}};

/// Folders that say what their files are for.
constexpr std::string_view c_fileTypes[] = {"Scenes",           "Story",        "SkyBox",     "Shaders",
                                            "Collect",          "Controller",   "Drop",       "MatCap",
                                            "Monster",          "Npc",          "Pass",       "Pet",
                                            "PetMount",         "Player",       "PlayerPart", "UI",
                                            "Effect/Charactar", "Effect/Fight", "Effect/UI",  "UIAvatar"};
/// Folders that only say what kind of files lie in them.
constexpr std::string_view c_subFolders[] = {"Ogg",      "Anim",      "Materials",  "Models",
                                             "Textures", "Mesh",      "T_Textures", "Texture",
                                             "animals",  "animation", "- Materials"};

// The whole name must match, case included: "ui" is not "UI".
template <std::size_t N>
bool Contains(const std::string_view (&names)[N], std::string_view name)
{
    return std::ranges::find(names, name) != std::end(names);
}

std::string WithBackslashes(std::string path)
{
    std::ranges::replace(path, '/', '\\');
    return path;
}

// The split parts only point into the local text, so they are copied into strings before it goes
// away.
std::vector<std::string> NamesOf(const std::string& path)
{
    const std::string whole = WithBackslashes(path);
    const std::vector<std::string_view> names = Split(whole, '\\');
    return {names.begin(), names.end()};
}

// Goes backwards from the last folder, leaving out the file name, to the first one that says more
// than the kind of file. For "Assets\Monster\Textures\a.png" it starts at "Textures", passes over
// it and returns "Monster". A path without folders gives an empty text.
std::string FolderOf(const std::vector<std::string>& names)
{
    for (std::size_t i = names.size(); i-- > 1;)
        if (!Contains(c_subFolders, names[i - 1]))
            return names[i - 1];
    return {};
}
} // namespace

void CSVReport::Init(const std::string& folder, const std::string& fileNamePre)
{
    // Has to come before WriteTitle, which appends to the text.
    s_text.clear();
    reporttPath = folder;
    ClearCache();
    WriteTitle();
    SetFileNamePre(fileNamePre);
}

void CSVReport::WriteTitle()
{
    // Puts a comma before each title but the first, which is recognised by its address. No line
    // break follows, because ApplyLine begins each line with one.
    for (const Column& column : c_columns)
        s_text.append(&column == c_columns ? "" : ",").append(column.title);
}

void CSVReport::ClearCache()
{
    line_cache.clear();
}

// Knows the paths that were passed to ApplyLine since the cache was last cleared. They are
// compared as written, so the same path with other slashes counts as new.
bool CSVReport::AnyCache(const std::string& path)
{
    return line_cache.contains(path);
}

void CSVReport::SetFileNamePre(const std::string& prefix)
{
    s_fileNamePre = prefix;
}

void CSVReport::Output()
{
    if (!Files::FolderExists(reporttPath))
        return;
    // The text is kept after writing, so a later call writes these lines again together with those
    // added since.
    Log::Guard(
        []
        {
            // The time goes down to the second, so two reports with the same prefix get different
            // names unless they are made within one second.
            const std::string name =
                Format("{0}_{1:yyyyMMdd_HHmmss}.csv",
                       s_fileNamePre.empty() ? "report" : s_fileNamePre.stored(), Clock::wallTime());
            // The UTF-8 byte order mark, by which spreadsheet programs recognise the encoding of
            // the Chinese titles.
            constexpr const char* c_utf8Mark = "\xEF\xBB\xBF";
            OrThrow(Files::Write(OrThrow(Files::Join(reporttPath + "/", name)), c_utf8Mark + s_text));
            Application::OpenAddress("file://" + reporttPath);
        });
}

CSVLine::CSVLine(const std::string& path, bool init)
{
    // Comes first, because the folder name and the file type are derived from these parts. Without
    // init the parts are all that is set, and the cells are left to the caller.
    SplitPath(path);
    if (!init)
        return;
    SetPath(path);
    SetFolderName();
    SetFileType();
}

void CSVLine::SplitPath(const std::string& path)
{
    pathNode = NamesOf(path);
}

void CSVLine::SetPath(const std::string& value)
{
    SetValue(Index("path"), WithBackslashes(value));
}

// An empty value asks for the folder to be derived from the path that was split last.
void CSVLine::SetFolderName(const std::string& value)
{
    SetValue(Index("foldername"), value.empty() ? FolderOf(pathNode) : value);
}

// A given value wins; otherwise the first known name from the front of the path is taken, and
// without one the cell stays as it was. "Assets\UI\Player\a.png" gives "UI" here, while the folder
// name, searched from the back, is "Player".
void CSVLine::SetFileType(const std::string& value)
{
    const auto found =
        std::ranges::find_if(pathNode, [](const std::string& name) { return Contains(c_fileTypes, name); });
    if (!value.empty())
        SetValue(Index("filetype"), value);
    else if (found != pathNode.end())
        SetValue(Index("filetype"), *found);
}

// An index outside the line is ignored, so nothing is written and the line never grows.
void CSVLine::SetValue(std::int32_t index, const std::string& value)
{
    if (index >= 0 && static_cast<std::size_t>(index) < line.size())
        line[static_cast<std::size_t>(index)] = value;
}

// "path" gives 0 and "memory" gives 9. An unknown key gives 10, the last column, instead of an
// error, so its value lands in that cell.
std::int32_t CSVLine::Index(const std::string& key)
{
    const Column* found = std::ranges::find(c_columns, key, &Column::key);
    return static_cast<std::int32_t>((found == std::end(c_columns) ? found - 1 : found) - c_columns);
}

std::string CSVLine::GetFolderName(const std::string& path)
{
    return FolderOf(NamesOf(path));
}

// A given text replaces the cells of this line; an empty one has them joined, each followed by a
// comma. The line is added even when its path is already known, so a caller that wants no doubles
// asks AnyCache first.
void CSVLine::ApplyLine(const std::string& path, const std::string& text)
{
    std::string cells = text;
    if (cells.empty())
        for (const std::string& cell : line)
            cells += cell + ",";
    s_text += "\n" + cells;
    s_lineCount += 1;
    // Keeps the text stored first for a path; a later line with the same path does not change it.
    // Lines without a path are not remembered.
    if (!path.empty())
        line_cache.try_emplace(path, cells);
}
