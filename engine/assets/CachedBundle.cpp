/*
 * Gives downloaded bundles a place in the cache by file name and digest, and moves them there.
 * Both isStored and Store get the place from `path`, so a name or hash that it refuses stops them
 * too.
 */
#include "engine/assets/CachedBundle.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/BundleFile.h"
#include "engine/io/Files.h"
#include "engine/objects/Register.h"

REGISTER(CachedBundle)
{
    c.Constructor<std::string, std::string>();
    c.Field<&CachedBundle::name>("name");
    c.Field<&CachedBundle::hash>("hash");
}

Result<std::string> CachedBundle::path() const
{
    std::string lower = LowerCase(hash);
    if (lower.size() != 32 || lower.find_first_not_of("0123456789abcdef") != std::string::npos)
        return Failure{"\"" + hash + "\" is no hash of a bundle"};
    if (name.find_first_of("/\\") != std::string::npos) // its folder could take another bundle's place
        return Failure{"\"" + name + "\" is no name of a bundle"};
    return Files::Join(Files::roots().persistentData + "/BundleCache", name + '/' + lower);
}

// A name or hash that `path` refuses counts as not stored.
bool CachedBundle::isStored() const
{
    Result<std::string> file = path();
    return file && Files::Exists(*file);
}

Result<void> CachedBundle::Store(const std::string& file, const std::string& digest) const
{
    std::atomic<float> progress;
    // The opened bundle goes out of scope with this statement, before the file is moved. `digest`
    // must come in lower case, as it is compared with the lowered hash.
    if (auto opened = BundleFile::Open(file, 0, progress); !opened)
        return Failure{opened.error()};
    // Later starts take it for what its name says, whoever asked for it now.
    if (digest != LowerCase(hash))
        return Failure{file + " has the digest " + digest + ", not " + hash};
    Result<std::string> to = path();
    if (!to)
        return Failure{to.error()};
    const Files::Privilege own;
    return Files::Move(file, *to);
}
