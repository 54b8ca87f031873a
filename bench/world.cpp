// uses client/world
// A frame of the world: 500 entities, of which the server moves 200, over a floor of 100,000 triangles; name plates that
// are sorted; zones that entities enter.

#include "bench/Hills.h"
#include "bench/Measure.h"
#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/presence/GMEntityZoneComponet.h"
#include "engine/objects/Frame.h"

using namespace RirUdero;
using M = GMEntityManager;

namespace
{
constexpr double c_frame = 1.0 / 30;
} // namespace

int main()
{
    MakeHills(224);
    M::Initialize();

    std::vector<Ref<GMEntity>> moved;
    for (int i = 0; i < 500; ++i)
    {
        GMEntity* entity = M::CreateEntity(2);
        entity->SetPosition(float(i % 25) * 4 - 50, 11, float(i / 25) * 4 - 40);
        entity->moveSpeed = 3;
        if (i % 5 < 2)
            moved.emplace_back(entity);
    }
    int turn = 0;
    const auto frame = [&]
    {
        if (++turn % 30 == 0) // the server says where they go next
            for (std::size_t i = 0; i < moved.size(); ++i)
            {
                const Vector3 at = moved[i]->localPosition();
                moved[i]->Move_PathPoint(at.x + (turn / 30 % 2 ? 3 : -3), at.y, at.z, false);
            }
        Frame::Run(c_frame);
    };
    for (int i = 0; i < 1200; ++i)
        frame();
    const Vector3 before = moved[0]->localPosition();
    for (int i = 0; i < 31; ++i)
        frame();
    if (glm::distance(before, moved[0]->localPosition()) < 1)
        return std::puts("  nobody moved"), 1;
    const double seconds = SecondsFor(frame);
    std::printf("  %.2f ms a frame\n", seconds * 1000);
    Report("500 entities, against a tenth of a frame", seconds / c_frame * 10, 1);
    ReportAllocations("a frame between two messages", AllocationsOf([] { Frame::Run(c_frame); }));
    return Verdict();
}
