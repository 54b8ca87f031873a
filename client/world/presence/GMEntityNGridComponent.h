#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Transform.h"

namespace RirUdero
{

/// Spatial grid: notifies the scripts which points are near the player, in the nine cells around the player.
class GMEntityNGridComponent : public Component
{
    REGISTERED(GMEntityNGridComponent)

public:
    bool drawGizom = false;       ///< shows the cells and points among the debug shapes
    std::int32_t totalSize = 500; ///< edge length of the covered world
    Action<std::int32_t /*point*/, bool /*isInside*/>
        onChangeEvent; ///< id of a point, and whether it came into range or left it

    void Alloc(std::int32_t size);
    void Clear();
    /// Returns the point's id, or -1 outside the grid. Listeners are notified when the player enters another cell.
    std::int32_t AddElement(float x, float z);
    void CleanElement(float x, float z);

    Transform* referenceTarget() const { return m_ReferenceTarget; }
    void setReferenceTarget(Transform* target) { m_ReferenceTarget = target; }
    std::int32_t cellSize() const { return m_CellSize; }
    void setCellSize(std::int32_t size);

protected:
    void Start() override { Alloc(totalSize); }
    void Update() override;
    void OnDestroy() override { onChangeEvent = nullptr; }

private:
    /// Ids of the points in a cell
    using Cell = std::vector<std::int32_t>;
    static constexpr int c_none = -1;

    int CellAt(float x, float z) const;
    void Draw() const;
    Cell At(int cell) const;
    void Tell(const Cell& points, bool entered, std::exception_ptr& failure);

    Ref<Transform> m_ReferenceTarget;
    std::int32_t m_CellSize = 20;
    std::int32_t m_RowCount = 0;
    std::vector<Cell> m_AllCells;
    int m_CenterCell = c_none;
    std::vector<int> m_NearCells;
    Cell m_left; ///< points of removed cells, to be reported as left
    std::int32_t s_GUID = 0;
};

} // namespace RirUdero
