/*
 * Holds the pool list as a local static, so it exists before the first pool adds itself.
 */
#include "client/core/ObjectPool.h"

std::vector<PoolInterface*>& ObjectPoolStatic::s_AllObjectPool()
{
    static std::vector<PoolInterface*> s_pools;
    return s_pools;
}
