#pragma once

#include "client/core/LatestRequest.h"
#include "engine/io/Bytes.h"
#include "engine/io/Result.h"
#include "engine/objects/Routine.h"
#include "engine/ui/Image.h"

namespace XGUI
{

/// Shows an image file from the package or the persistent data. Empty until the file is loaded.
class XImageFile : public Image
{
    REGISTERED(XImageFile)

public:
    bool async = true; ///< loads without blocking

    bool visible() const { return m_Visible; }
    void setVisible(bool visible);

    // Paths are relative to the folder. Paths that leave it are an error.
    void LoadStreamingPath(const std::string& path);
    void LoadPersistentPath(const std::string& path);

protected:
    void Start() override;
    void OnPopulateMesh(GraphicMesh& mesh) override;

private:
    void Load(const std::string& folder, const std::string& path, bool isStreaming);
    Ref<Routine> LoadAsyncCoroutine(std::string path);
    void LoadSync(const std::string& path, bool isStreaming);
    Result<void> CreateSprite(ByteView bytes);

    bool m_Visible = true;
    LatestRequest m_load; ///< continues while its page is hidden
};

} // namespace XGUI
