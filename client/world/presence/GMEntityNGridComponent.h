#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Transform.h"

namespace RirUdero
{

/// Spatial grid: tells the scripts which of their points are near the player, in the nine cells around it.
class GMEntityNGridComponent : public Component
{
    REGISTERED(GMEntityNGridComponent)

public:
    bool drawGizom = false;       ///< shows the cells and their points while debug shapes are shown
    std::int32_t totalSize = 500; ///< edge of the world that is covered
    Action<std::int32_t /*point*/, bool /*isInside*/>
        onChangeEvent; ///< a point's number, and whether it came or went

    void Alloc(std::int32_t size);
    void Clear();
    /// Gives the point's number; -1 outside the grid. Nobody is told before the player comes into another cell.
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
    /// Numbers of the points in each cell, row by row.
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
    Cell m_left; ///< points that went with their cells, to be told so
    std::int32_t s_GUID = 0;
};

} // namespace RirUdero
