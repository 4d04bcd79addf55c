#pragma once

#include <QString>
#include <utility>
#include <vector>

#include "records/FileObjectClass.h"

/// A page of time events or variables, in the operator's order. It names them by handle and owns them: they go with it.
class ItemPageClass : public FileObjectClass {
  public:
    using FileObjectClass::FileObjectClass;

    QString name;
    std::vector<Handle> items;
    std::int32_t reservedValue = 0;
    int changeStamp = 0;

  protected:
    template <class Pool>
    typename Pool::Object* CreateItem(const std::unique_ptr<Pool>& pool, Handle requested) {
        typename Pool::Object* const item = pool->Allocate(requested);
        item->page = handle;
        items.push_back(item->handle);
        NextSequenceNumber(changeStamp);
        return item;
    }
    template <class Pool>
    void Release(const std::unique_ptr<Pool>& pool) {
        for (const Handle item : std::exchange(items, {})) {
            if (pool != nullptr) pool->Remove(item);
        }
        reservedValue = 0;
    }
};

/// The pages of one kind.
template <class PageClass>
class PagePoolOf : public PoolOf<PageClass> {
  public:
    using PoolOf<PageClass>::PoolOf;

    PageClass* CreatePage(const QString& name, Handle requested = {}) {
        PageClass* const page = this->Allocate(requested);
        page->name = name;
        orderedPages.push_back(page->handle);
        NextSequenceNumber(changeStamp);
        return page;
    }
    /// Deletes an object that stands on one of the pages; false when there is none.
    template <class Pool>
    bool DeleteItem(Pool& pool, Handle handle) {
        const auto* const item = pool.Find(handle);
        if (item == nullptr) return false;
        if (PageClass* const page = this->Find(item->page)) {
            std::erase(page->items, handle);
            NextSequenceNumber(page->changeStamp);
        }
        pool.Remove(handle);
        return true;
    }

    std::vector<Handle> orderedPages;
    int changeStamp = 0;
};
