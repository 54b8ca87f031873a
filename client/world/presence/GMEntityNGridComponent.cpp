#include "client/world/presence/GMEntityNGridComponent.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/DebugDraw.h"

using namespace RirUdero;

REGISTER(GMEntityNGridComponent, Component)
{
    using G = GMEntityNGridComponent;
    c.Field<&G::drawGizom>("drawGizom");
    c.Field<&G::totalSize>("totalSize");
    c.Callback<&G::onChangeEvent>("onChangeEvent");
    c.Property<&G::referenceTarget, &G::setReferenceTarget>("referenceTarget");
    c.Property<&G::cellSize, &G::setCellSize>("cellSize");
    c.Operation<&G::Alloc>("Alloc");
    c.Operation<&G::Clear>("Clear");
    c.Operation<&G::AddElement>("AddElement");
    c.Operation<&G::CleanElement>("CleanElement");
}

void GMEntityNGridComponent::setCellSize(std::int32_t size)
{
    m_CellSize = std::max(size, 1);
}

void GMEntityNGridComponent::Alloc(std::int32_t size)
{
    constexpr std::int32_t c_maxRows = 2000;
    for (const int cell : m_NearCells)
        std::ranges::copy(m_AllCells[static_cast<std::size_t>(cell)], std::back_inserter(m_left));
    m_RowCount = std::clamp(size / m_CellSize, 0, c_maxRows);
    m_AllCells.assign(static_cast<std::size_t>(m_RowCount) * static_cast<std::size_t>(m_RowCount), {});
    m_CenterCell = c_none;
    m_NearCells.clear();
}

int GMEntityNGridComponent::CellAt(float x, float z) const
{
    const float column = std::floor(x / static_cast<float>(m_CellSize));
    const float row = std::floor(z / static_cast<float>(m_CellSize));
    const auto count = static_cast<float>(m_RowCount);
    if (!(column >= 0 && column < count && row >= 0 && row < count))
        return c_none;
    return static_cast<int>(column) + static_cast<int>(row) * m_RowCount;
}

std::int32_t GMEntityNGridComponent::AddElement(float x, float z)
{
    const int cell = CellAt(x, z);
    if (cell == c_none)
        return -1;
    m_AllCells[static_cast<std::size_t>(cell)].push_back(++s_GUID);
    return s_GUID;
}

void GMEntityNGridComponent::CleanElement(float x, float z)
{
    if (const int cell = CellAt(x, z); cell != c_none)
        m_AllCells[static_cast<std::size_t>(cell)].clear();
}

void GMEntityNGridComponent::Clear()
{
    m_CenterCell = c_none;
    m_NearCells.clear();
    m_left.clear();
    for (Cell& cell : m_AllCells)
        cell.clear();
}

void GMEntityNGridComponent::Draw() const
{
    constexpr Color c_near{0, 1, 0, 0.3f}, c_far{0.5f, 0.5f, 0.5f, 0.2f};
    const auto size = static_cast<float>(m_CellSize);
    const float height = m_ReferenceTarget ? m_ReferenceTarget->position().y : 0;
    for (int cell = 0; cell < m_RowCount * m_RowCount; ++cell)
    {
        const bool isNear = std::ranges::find(m_NearCells, cell) != m_NearCells.end();
        const Vector3 center(size * (float(cell % m_RowCount) + 0.5f), height,
                             size * (float(cell / m_RowCount) + 0.5f));
        DebugDraw::Box(center, Vector3(size), isNear ? c_near : c_far);
    }
}

void GMEntityNGridComponent::Update()
{
    if (drawGizom && DebugDraw::isShown)
        Draw();
    const Vector3 at = m_ReferenceTarget ? m_ReferenceTarget->position() : Vector3(-1);
    const int center = CellAt(at.x, at.z);
    if (center == m_CenterCell && m_left.empty())
        return;
    m_CenterCell = center;
    std::vector<int> before = std::exchange(m_NearCells, {});
    if (center != c_none)
        for (int dx = -1; dx <= 1; ++dx)
            for (int dy = -1; dy <= 1; ++dy)
            {
                const int column = center % m_RowCount + dx, row = center / m_RowCount + dy;
                if (column >= 0 && column < m_RowCount && row >= 0 && row < m_RowCount)
                    m_NearCells.push_back(column + row * m_RowCount);
            }
    // Exceptions of listeners don't stop the notifications; the first one is thrown again at the end.
    std::exception_ptr failure;
    Tell(std::exchange(m_left, {}), false, failure);
    for (const int cell : std::vector(m_NearCells))
        if (std::erase(before, cell) == 0)
            Tell(At(cell), true, failure);
    for (const int cell : before)
        Tell(At(cell), false, failure);
    if (failure)
        std::rethrow_exception(failure);
}

/// Returns an empty cell when a listener has changed the grid's size.
GMEntityNGridComponent::Cell GMEntityNGridComponent::At(int cell) const
{
    const auto index = static_cast<std::size_t>(cell);
    return index < m_AllCells.size() ? m_AllCells[index] : Cell();
}

void GMEntityNGridComponent::Tell(const Cell& points, bool entered, std::exception_ptr& failure)
{
    for (const std::int32_t element : points)
        try
        {
            if (onChangeEvent)
                onChangeEvent(element, entered);
        }
        catch (const std::exception& error)
        {
            Log::Exception(error);
            if (!failure)
                failure = std::current_exception();
        }
}
