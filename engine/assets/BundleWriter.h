#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Object.h"

#include <set>

/// Packs content files and live objects into bundles. All are added first, so that references from one bundle
/// to another can be checked. Equal content gives equal bytes.
class BundleWriter
{
public:
    /// A content file, in the bundle of that path. `settings` is the JSON file beside it.
    void Add(const std::string& bundle, std::string name, std::string content, std::string settings = {});
    /// One that is read when it is needed, with the file beside it if there is one.
    void AddFile(const std::string& bundle, std::string name, std::string path);
    /// A live object. References to others that are added too lead to those.
    void Add(const std::string& bundle, std::string name, Ref<Object> object);

    /// The bundle's bytes. What is wrong with the content is told in one line for each fault: file, place, reason.
    Result<std::string> Write(const std::string& bundle);

    /// Of all that follows the checksum in a bundle's bytes: what a manifest lists, and `Bundle::Open` expects.
    static std::uint32_t Checksum(std::string_view bytes);

    struct Written
    {
        std::vector<std::string> names; ///< of its assets, as authored
        std::set<std::string> referred; ///< paths of the bundles that its assets refer to
    };
    /// Once it is written.
    const Written& written(const std::string& bundle) const { return m_written.at(bundle); }

private:
    class Checker;
    class Maker;
    struct File;

    void Add(File file);
    File* Find(const std::string& name, const Class& wanted, const std::string& near) const;
    std::string Pack(File& file, std::set<std::string>& referred);
    /// The object that the file will give, before there is a bundle to load it from.
    Ref<Object> Make(File& file, const Class& wanted);

    std::map<std::string, std::vector<std::shared_ptr<File>>> m_bundles;
    std::unordered_multimap<std::string, File*> m_byName; ///< in lower case, with and without the extension
    std::map<std::string, Written> m_written;
};
