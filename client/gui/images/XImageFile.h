#pragma once

#include "client/core/LatestRequest.h"
#include "engine/io/Bytes.h"
#include "engine/io/Result.h"
#include "engine/objects/Routine.h"
#include "engine/ui/Image.h"

namespace XGUI
{

/// Shows a picture file of the package or of the program's own data. It is empty until one has arrived.
class XImageFile : public Image
{
    REGISTERED(XImageFile)

public:
    bool async = true; ///< goes on while the file is being read

    bool visible() const { return m_Visible; }
    void setVisible(bool visible);

    // The path is one below the folder; an error when it leads out of it.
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
    LatestRequest m_load; ///< goes on while its page is hidden
};

} // namespace XGUI
