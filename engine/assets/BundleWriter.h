#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Object.h"

#include <set>

/// Packs content files and live objects into bundles. Add all of them first, so that references from one
/// bundle to another can be checked. Equal content gives equal bytes.
class BundleWriter
{
public:
    /// Set when all content is added here: a text such as "spark.prefab" in a field must then name some of it, or one of
    /// these other files.
    std::optional<std::set<std::string>> others;

    /// Adds a content file to the bundle of that path. `settings` is the JSON file beside it.
    void Add(const std::string& bundle, std::string name, std::string content, std::string settings = {});
    /// Adds a content file that is read when needed, with the file of settings beside it if there is one.
    void AddFile(const std::string& bundle, std::string name, std::string path);
    /// Adds a live object. References to other added objects are kept.
    void Add(const std::string& bundle, std::string name, Ref<Object> object);

    /// Packs a bundle. The error has one line for each fault in the content: file, place, reason.
    Result<std::string> Write(const std::string& bundle);

    /// Checksum of a bundle, without its own field for it: for manifests and `Bundle::Open`.
    static std::uint32_t Checksum(std::string_view bytes);

    struct Written
    {
        std::vector<std::string> names; ///< of its assets, in their original case
        std::set<std::string> referred; ///< paths of the bundles that it depends on directly
    };
    /// Facts of a bundle, after `Write`.
    const Written& written(const std::string& bundle) const { return m_written.at(bundle); }

private:
    class Checker;
    class Maker;
    struct File;

    void Add(File file);
    File* Find(const std::string& name, const Class& wanted, const std::string& near) const;
    bool HasFile(const std::string& name) const;
    std::string Pack(File& file, std::set<std::string>& referred);
    /// Creates the object of a content file, before there is a bundle to load it from.
    Ref<Object> Make(File& file, const Class& wanted);

    std::map<std::string, std::vector<std::shared_ptr<File>>> m_bundles;
    std::unordered_multimap<std::string, File*> m_byName; ///< in lower case, with and without extension
    std::map<std::string, Written> m_written;
};
