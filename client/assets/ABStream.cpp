/*
 * Fills the caller's buffer from the file, then unmasks in place just the bytes that arrived.
 */
#include "client/assets/ABStream.h"

#include "client/core/XFileUtility.h"

namespace AssetManagement
{

std::size_t ABStream::Read(std::span<char> to)
{
    m_file.read(to.data(), static_cast<std::streamsize>(to.size()));
    auto count = static_cast<std::size_t>(m_file.gcount());
    XFileUtility::Mask(to.first(count), modifyKey);
    return count;
}

} // namespace AssetManagement
