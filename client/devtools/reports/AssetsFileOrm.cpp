/*
 * Searches a folder tree for "fileorm.txt" files, parses each into a record and then looks for
 * names that occur more than once across all of them. Load drives the whole run and ends with
 * RepeCheck. Progress and findings go through Note to the console and to a log whose path is
 * static, and so shared by all objects of the class. A file that cannot be read or parsed ends the
 * load with an exception.
 */
#include "client/devtools/reports/AssetsFileOrm.h"

#include "client/core/XWebUtility.h"
#include "engine/assets/JsonRecord.h"
#include "engine/io/Files.h"
#include "engine/io/OrThrow.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

#include <cstdio>

REGISTER(FileOrm::AssetInfo)
{
    c.Field<&FileOrm::AssetInfo::p_AssetName>("p_AssetName");
    c.Field<&FileOrm::AssetInfo::p_AssetPath>("p_AssetPath");
}
REGISTER(FileOrm::AssetBundleInfo)
{
    using Info = FileOrm::AssetBundleInfo;
    c.Field<&Info::p_AssetBundleName>("p_AssetBundleName");
    c.Field<&Info::p_AssetHashBundleName>("p_AssetHashBundleName");
    c.Field<&Info::p_AssetBundleHash>("p_AssetBundleHash");
    c.Field<&Info::p_AssetBundleMd5>("p_AssetBundleMd5");
    c.Field<&Info::p_Assets>("p_Assets");
}
REGISTER(FileOrm, Counted)
{
    c.Field<&FileOrm::p_AssetBundleList>("p_AssetBundleList");
    c.Field<&FileOrm::m_FilePath>("m_FilePath", Marks::ReadWrite);
}
REGISTER(AssetsFileOrm, Counted)
{
    c.Constructor<>();
    c.Operation<&AssetsFileOrm::OpenAll>("OpenAll");
    c.Operation<&AssetsFileOrm::Load>("Load");
    c.Operation<&AssetsFileOrm::RepeCheck>("RepeCheck");
    c.Operation<&AssetsFileOrm::md5file>("md5file");
    c.Property<&AssetsFileOrm::allFileOrm>("allFileOrm");
}

Ref<FileOrm> FileOrm::Load(const std::string& path)
{
    return Load(path, OrThrow(Files::ReadText(path)));
}

Ref<FileOrm> FileOrm::Load(const std::string& path, const std::string& text)
{
    Ref<FileOrm> record = OrThrow(FromJson<FileOrm>(text));
    // Set after parsing, so that it is the path given here whatever the text holds.
    record->m_FilePath = path;
    return record;
}

// A folder that does not exist still gives an object, only one without records.
Ref<AssetsFileOrm> AssetsFileOrm::OpenAll(const std::string& folder)
{
    auto all = New<AssetsFileOrm>();
    all->Load(folder);
    return all;
}

static void Print(const std::string& line)
{
    std::fputs((line + "\n").c_str(), stdout);
}

void AssetsFileOrm::Note(const std::string& line)
{
    // Printed first, so that the line is not lost when writing the log throws. Before the first
    // load there is no log path, and printing is all that happens.
    Print(line);
    if (!errorpath.empty())
        OrThrow(Files::AppendLine(errorpath, line + "\r"));
}

void AssetsFileOrm::Load(const std::string& folder)
{
    // Leaves the earlier records and the log path untouched. Print is used because Note would add
    // the line to the log of an earlier folder.
    if (!Files::FolderExists(folder))
        return Print(Format("AssetsFileOrm::Load() 目录不存在 folder={0}", folder));
    errorpath = (std::filesystem::path(folder) / "error.log").string();
    // Empties the log, so that it tells of this load alone. The path has to be set before the
    // first Note below.
    OrThrow(Files::Write(errorpath, ""));

    // The paths are gathered before any file is read, so that their number can be logged first.
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().filename() == "fileorm.txt")
            files.push_back(entry.path());
    m_AllFileOrm.clear();
    Note(Format("AssetsFileOrm::Load() fileorm.txt count {0}", files.size()));
    for (const std::filesystem::path& file : files)
    {
        // The key is the name of the direct parent only: "out/a/fileorm.txt" and
        // "out/b/a/fileorm.txt" both go under "a", and the second replaces the first. The order in
        // which the directories are walked is not fixed, so neither is which one stays. If a file
        // fails, the records read before it remain.
        m_AllFileOrm[file.parent_path().filename().string()] = FileOrm::Load(file.string());
        Note(Format("AssetsFileOrm::Load() add orm path = {0}", file.string()));
    }
    RepeCheck();
}

void AssetsFileOrm::RepeCheck() const
{
    // Both maps only point into the records, so these must not change while the check runs.
    std::unordered_map<std::string_view, const FileOrm::AssetBundleInfo*> bundles;
    std::unordered_map<std::string_view, const FileOrm::AssetInfo*> assets;
    for (const auto& [name, record] : m_AllFileOrm)
        for (const FileOrm::AssetBundleInfo& bundle : record->p_AssetBundleList)
        {
            // The first holder of a name stays in the map and later ones are compared with it, so
            // three bundles of one name give two lines. Records are visited in the order of their
            // folder names.
            if (const auto [known, isNew] = bundles.try_emplace(bundle.p_AssetHashBundleName, &bundle);
                !isNew)
                Note(Format("重复资源包 AssetBundleName [{0}]:[{1}]   [{2}]:[{3}]",
                            known->second->p_AssetBundleName, known->second->p_AssetHashBundleName,
                            bundle.p_AssetBundleName, bundle.p_AssetHashBundleName));
            // Assets are matched by name alone, within a bundle as well as across bundles and
            // records. The paths are only printed.
            for (const FileOrm::AssetInfo& asset : bundle.p_Assets)
                if (const auto [known, isNew] = assets.try_emplace(asset.p_AssetName, &asset); !isNew)
                    Note(Format("重复资源 AssetName [{0}]:[{1}]   [{2}]:[{3}]", known->second->p_AssetName,
                                known->second->p_AssetPath, asset.p_AssetName, asset.p_AssetPath));
        }
}

std::string AssetsFileOrm::md5file(const std::string& file)
{
    return MD5Utility::FileMd5(file);
}
