#pragma once

#include <algorithm>

#include "playback/RunItemWithAttributesClass.h"
#include "scripting/functions/ScriptArguments.h"
#include "values/AttributeClass.h"

// What the properties of objects have in common, above all those of cues, looks and the lists that hold them.

/// A property and how it reads.
template <class Object>
struct Property {
    const char* name;
    QString (*get)(const Object&);
};

template <class Object, std::size_t count>
QString Read(const Property<Object> (&properties)[count], const Object* object, const QString& name) {
    const auto found = std::ranges::find_if(properties, [&](const auto& p) { return name == QLatin1String(p.name); });
    return object == nullptr || found == std::end(properties) ? QString() : found->get(*object);
}

/// Thousandths, as in "1.5".
inline QString Decimal(int value) { return QString::number(value / 1000.0); }

/// The numbers of the fixtures that the item records, in the order in which they were lit for it.
QString FormatFixtures(const RunItemWithAttributesClass& item);
/// "12:Zoom"
QString NameOf(const AttributeClass& attribute);
/// A recorded value behind the name of its attribute: what it refers to, or how it reads.
QString FormatRecorded(AttributeClass& attribute, std::int32_t value, bool withWholePageName);

/// How scripts find the lists of a pool, and their items in another one.
template <const auto& listPool, const auto& itemPool>
struct ListObjects {
    static std::uint32_t FindListAt(Handle, std::uint32_t value, bool) {
        if (const std::uint32_t handle = FindByHandle(listPool, value)) return handle;
        return listPool->GetListHandleByIndex(static_cast<int>(value)).value();
    }
    static std::uint32_t FindNamedList(const QString& name) {
        const auto* const list = listPool->FindListByName(name);
        return list == nullptr ? 0 : list->handle.value();
    }
    static std::vector<std::uint32_t> FindAllLists(Handle) {
        std::vector<std::uint32_t> lists;
        std::ranges::transform(listPool->orderedLists, std::back_inserter(lists), &Handle::value);
        return lists;
    }
    static std::vector<std::uint32_t> FindAllItems(Handle parent) {
        const auto* const list = listPool->Find(parent);
        return list == nullptr ? std::vector<std::uint32_t>() : list->items.cells();
    }
    static std::uint32_t FindItemAt(Handle parent, std::uint32_t value, bool isByNumber) {
        const std::uint32_t handle = isByNumber ? 0 : FindByHandle(itemPool, value);
        const auto* const list = listPool->Find(parent);
        if (handle != 0 || list == nullptr) return handle;
        if (!isByNumber) return list->GetItemHandle(Saturate(value)).value();
        const auto* const item = list->FindItemByNumber(Saturate(value * 1000.0));
        return item == nullptr ? 0 : item->handle.value();
    }

  private:
    /// The object of that handle, if it is one.
    static std::uint32_t FindByHandle(const auto& pool, std::uint32_t value) {
        return Handle(value).kind() == pool->kind() && pool->Find(Handle(value)) != nullptr ? value : 0;
    }
};
