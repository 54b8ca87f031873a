/*
 * Walks the static registry of object pools and makes a row of each, with a readable element type
 * and its two counts. Choosing a row fills the second table from the counts stored in that row,
 * without going back to the pool.
 */
#include "client/devtools/profiler/XProfilerObjectPoolTypedPage.h"

#include "engine/io/Text.h"
#include "engine/objects/Register.h"

#include <cxxabi.h>

REGISTER(XProfilerObjectPoolTypedPage, Component) {}

// Turns the compiler's type name into the written one, such as "3Foo" into "Foo". The demangler
// returns memory from malloc, so it must be released with free; when it returns null, the raw name
// is used.
static std::string NameOf(const std::type_info& type)
{
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    return name ? name.get() : type.name();
}

void XProfilerObjectPoolTypedPage::Bind()
{
    // The last column shows active and idle objects but sorts by the idle ones: "5/2" is placed by
    // its 2.
    m_AllObjectPoolList.Bind(
        *this, "Horizontal Layout/ListView",
        // All are of one kind, so that their own names say nothing for the order.
        {{{"name", "对象池", 0.46f}, [](const Pool& row) { return "ObjectPool<" + row.element + ">"; }},
         {{"type", "类型", 0.4f}, [](const Pool& row) { return row.element; }, By<&Pool::element>},
         {{"num", "使用/空闲", 0.14f},
          [](const Pool& row) { return Format("{0}/{1}", row.active, row.inactive); },
          By<&Pool::inactive>}},
        {this, &XProfilerObjectPoolTypedPage::Refresh});
    m_PoolObjectList.Bind(*this, "Horizontal Layout/ListView_2",
                          {{{"name", "空闲对象", 1}, [](const std::string& row) { return row; }}}, {});
    // Repeats the type name once per idle object, so 3 idle ones give three equal rows.
    m_AllObjectPoolList.onChoose = [this](const Pool& pool)
    { m_PoolObjectList.Show(std::vector(std::size_t(pool.inactive), pool.element)); };
}

void XProfilerObjectPoolTypedPage::Refresh()
{
    std::vector<Pool> pools;
    for (const PoolInterface* pool : ObjectPoolStatic::s_AllObjectPool())
        pools.push_back({NameOf(pool->objectType()), pool->countActive(), pool->countInactive()});
    m_AllObjectPoolList.Show(std::move(pools));
}
