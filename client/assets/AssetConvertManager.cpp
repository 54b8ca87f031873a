/*
 * Reads three text tables from the package when the component is created, and answers lookups in
 * them by path or name. Each reader clears its own map first, so it can run again by itself. A
 * missing file leaves its map empty, and the lookups then give their answers for unlisted files.
 * The mask table also sets a key that ABStream shares.
 */
#include "client/assets/AssetConvertManager.h"

#include "client/assets/ABStream.h"
#include "client/core/AssetDefine.h"
#include "client/core/PersistentObject.h"
#include "client/core/Split.h"
#include "client/core/XFileUtility.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <charconv>

using AssetManagement::AssetConvertManager;

REGISTER(AssetManagement::ConvertStruct)
{
    c.Field<&ConvertStruct::c_path>("c_path");
    c.Field<&ConvertStruct::t_path>("t_path");
    c.Field<&ConvertStruct::md5>("md5");
}

REGISTER(AssetManagement::AssetConvertManager, Component)
{
    c.Property<&AssetConvertManager::Instance>("Instance");
    c.Operation<&AssetConvertManager::InitConvertInfo>("InitConvertInfo");
    // The file names here repeat the default arguments in the header, so the two must be changed
    // together.
    c.Operation<&AssetConvertManager::ReadCOnvert>("ReadCOnvert", {"convert.txt"});
    c.Operation<&AssetConvertManager::AssetModifyRecord>("AssetModifyRecord", {"assetmodify.txt"});
    c.Operation<&AssetConvertManager::StreamingAssetsRecord>("StreamingAssetsRecord",
                                                             {"streamingAssetsMap.txt"});
    c.Operation<&AssetConvertManager::GetConvertPath>("GetConvertPath");
    c.Operation<&AssetConvertManager::GetAssetmodifyRecord>("GetAssetmodifyRecord");
    c.Operation<&AssetConvertManager::GetStreamingAssetsRecord>("GetStreamingAssetsRecord");
}

namespace
{
/// Empty without such a file.
std::string ReadTable(const std::string& path)
{
    std::string error;
    return XFileUtility::ReadStreamingFile(path, error);
}

std::string WithoutReturns(std::string_view line)
{
    std::string text(line);
    std::erase(text, '\r');
    return text;
}

/// White space around the number is allowed.
std::optional<std::int64_t> ReadNumber(std::string_view text)
{
    constexpr std::string_view c_blanks = " \t\r\n\v\f";
    // Text of blanks alone becomes empty: the first search finds nothing and all of it is removed.
    // from_chars then reports an error for it.
    text.remove_prefix(std::min(text.find_first_not_of(c_blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(c_blanks) + 1);
    // from_chars does not accept a plus sign.
    if (text.starts_with('+'))
        text.remove_prefix(1);
    std::int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number that fits: " 42\r" gives 42, while "12x" and a number beyond
    // 64 bits give nothing.
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}
} // namespace

AssetConvertManager* AssetConvertManager::Instance()
{
    // The new component is not stored here. OnCreate sets m_Instance, which the return below
    // relies on.
    if (!m_Instance)
        MakePersistentObject("AssetConver")->AddComponent<AssetConvertManager>();
    return m_Instance;
}

void AssetConvertManager::OnCreate()
{
    m_Instance = this;
    InitConvertInfo();
}

void AssetConvertManager::InitConvertInfo()
{
    ReadCOnvert();
    AssetModifyRecord();
    StreamingAssetsRecord();
}

void AssetConvertManager::ReadCOnvert(const std::string& c_buildConvert)
{
    convertFiles.clear();
    std::string table = ReadTable(AssetDefine::BuildinAssetPath() + c_buildConvert);
    // The line "a/b|x1|0f" is stored under "a/b", with x1 as the name in the package and 0f as
    // md5. Lines with fewer than three fields are skipped, and further fields are ignored.
    for (std::string_view line : Split(table, '\n'))
        if (auto fields = Split(line, '|'); fields.size() >= 3)
        {
            std::string path(fields[0]);
            // When a path is listed twice, the first line counts.
            convertFiles.emplace(path, ConvertStruct{std::string(fields[1]), path, std::string(fields[2])});
        }
}

void AssetConvertManager::AssetModifyRecord(const std::string& recordpath)
{
    assetmodifyRecord.clear();
    std::string table = ReadTable(AssetDefine::BuildinAssetPath() + recordpath);
    // Without a table, ABStream::modifyKey keeps its value.
    if (table.empty())
        return;
    std::int64_t last = 0;
    for (std::string_view line : Split(table, '\n'))
    {
        // The first empty line ends the table, also when it holds a carriage return.
        if (WithoutReturns(line).empty())
            break;
        auto fields = Split(line, '|');
        std::string path(fields[0]);
        std::optional<std::int64_t> key = fields.size() < 2 ? std::nullopt : ReadNumber(fields[1]);
        // The path is still recorded, with 0, which callers read as not masked.
        if (!key)
            Log::Error(path + "KEY Error");
        last = key.value_or(0);
        // A repeated path keeps its first number in the map, but its later number still goes into
        // last.
        if (!assetmodifyRecord.emplace(path, last).second)
            Log::Error(path + "KEY Error  2222");
    }
    // The number of the last line read: "a|5" followed by "b|7" sets 7.
    ABStream::modifyKey = last;
}

void AssetConvertManager::StreamingAssetsRecord(const std::string& recordpath)
{
    streamingAssetsRecord.clear();
    std::string table = ReadTable(AssetDefine::streamingAssetsPath() + "/" + recordpath);
    for (std::string_view line : Split(table, '\n'))
    {
        if (line.empty())
            break;
        // The carriage return is removed from the value, as it would otherwise become part of the
        // file name.
        if (auto fields = Split(line, ','); fields.size() >= 2)
            streamingAssetsRecord.emplace(fields[0], WithoutReturns(fields[1]));
    }
}

std::string AssetConvertManager::GetConvertPath(const std::string& tpath) const
{
    auto found = convertFiles.find(tpath);
    return found == convertFiles.end() ? std::string() : found->second.c_path;
}

std::int64_t AssetConvertManager::GetAssetmodifyRecord(const std::string& tpath) const
{
    auto found = assetmodifyRecord.find(tpath);
    return found == assetmodifyRecord.end() ? 0 : found->second;
}

std::string AssetConvertManager::GetStreamingAssetsRecord(const std::string& name) const
{
    auto found = streamingAssetsRecord.find(name);
    return found == streamingAssetsRecord.end() ? name : found->second;
}
