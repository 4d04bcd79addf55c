#pragma once

#include <QString>
#include <algorithm>
#include <vector>

#include "playback/RunItemClass.h"

/// What cue lists and look pages have in common; the defaults are those of a new list.
struct RunItemListData {
    std::int32_t index = 0;  ///< place in the order of lists
    QString name;
    QString notes;
    std::int32_t BGColor = -1;  ///< -1: the show's default
    std::int32_t FGColor = -1;
    int changeStamp = 0;
    std::uint8_t colour = 0;
    std::uint8_t filter = 0xFF;                       ///< the kinds of values that the list is meant for
    RowTableClass items = RowTableClass::KeyTable();  ///< handles, in the order of the items' numbers
};

/// A list that holds items in the order of their numbers. Each item knows its list and its row there, which the list
/// keeps true. Positions count from 0. Guarded by the engine lock.
class RunItemListClass : public FileObjectClass, public RunItemListData {
  public:
    using FileObjectClass::FileObjectClass;
    void OnAllocate() override;

    int GetItemCount() const { return items.RowCount(); }
    /// 0 outside the list.
    Handle GetItemHandle(int position) const { return Handle(items.KeyAt(position)); }
    RunItemClass* GetItem(int position) const { return FindItem(GetItemHandle(position)); }
    RunItemClass* FindItemByNumber(int number) const;
    /// The position of that number, or of the next higher one; -1 when there is none.
    int FindIndexOrInsertPos(int number) const;
    /// The position of that number, or of the next lower one; -1 when there is none.
    int FindIndexAtOrBefore(int number) const;

    /// The item of that number; if need be a new one, or the one of the given handle, which joins the list.
    RunItemClass* FindOrCreateItem(int number, Handle handle = {});
    /// Numbers the items of these positions anew. The caller keeps the numbers ascending.
    void Renumber(int first, int last, int start, int step);
    bool DeleteItemAt(int position);
    /// Takes an item out of the list but not out of its pool; returns its handle.
    Handle RemoveItemAt(int position);
    void DeleteAllItems();
    /// Tells the items from a position on where they stand.
    void UpdatePositions(int first = 0);

  protected:
    virtual PtrMapClass* GetItemPool() const = 0;
    void TransferBody(ShowFileStream& stream, int version);

  private:
    RunItemClass* FindItem(Handle handle) const;
    RowTableClass::Place FindNumber(int number) const;
};

/// A list of one class of items.
template <class ItemClass>
class RunItemListOf : public RunItemListClass {
  public:
    using RunItemListClass::RunItemListClass;

    ItemClass* GetItem(int position) const { return Typed(RunItemListClass::GetItem(position)); }
    ItemClass* FindItemByNumber(int number) const { return Typed(RunItemListClass::FindItemByNumber(number)); }
    ItemClass* FindOrCreateItem(int number, Handle handle = {}) {
        return Typed(RunItemListClass::FindOrCreateItem(number, handle));
    }

  private:
    static ItemClass* Typed(RunItemClass* item) { return static_cast<ItemClass*>(item); }
};

/// A handle that no deleted object of the pool had: macros, links and bindings may still name that one.
Handle TakeFreshHandle(PtrMapClass& pool);

/// What the pools of cue lists and of look pages share: the order in which the operator sees the lists.
template <class ListClass>
class MapRelatedListsClass : public PoolOf<ListClass> {
  public:
    using PoolOf<ListClass>::PoolOf;

    std::vector<Handle> orderedLists;
    int changeStamp = 1;  ///< moves when lists come, go or change places

    /// 0 outside the order.
    Handle GetListHandleByIndex(int index) const {
        return index >= 0 && index < std::ssize(orderedLists) ? orderedLists[static_cast<std::size_t>(index)]
                                                              : Handle();
    }
    ListClass* GetListByIndex(int index) const { return this->Find(GetListHandleByIndex(index)); }
    ListClass* FindListByName(const QString& name) const {
        return FindFirst([&](const ListClass& list) { return list.name == name; });
    }
    /// The list of that name, or else the first one whose name begins so. The letters' case doesn't count, unless two
    /// names differ by it alone.
    ListClass* FindListByNamePrefix(const QString& text) const {
        if (ListClass* const named = FindListByName(text)) return named;
        const auto isCalledSo = [&](const ListClass& list) {
            return list.name.compare(text, Qt::CaseInsensitive) == 0;
        };
        if (ListClass* const named = FindFirst(isCalledSo)) return named;
        return FindFirst([&](const ListClass& list) { return list.name.startsWith(text, Qt::CaseInsensitive); });
    }
    auto FindItemInNamedList(const QString& name, int number) const {
        const ListClass* const list = FindListByName(name);
        return list == nullptr ? nullptr : list->FindItemByNumber(number);
    }

    /// Makes a list and puts it before the row of the order, or last.
    ListClass* CreateList(const QString& name, Handle handle = {}, int row = -1) {
        if (!handle) handle = TakeFreshHandle(*this);
        // One that was deleted in this very tick comes back as a new one.
        const ListClass* const leaving = this->Find(handle);
        const bool isLeaving = leaving != nullptr && leaving->isFree;
        ListClass* const list = isLeaving ? this->AllocateAfresh(handle) : this->Allocate(handle);
        list->name = name;
        const bool isInside = row >= 0 && row < std::ssize(orderedLists);
        orderedLists.insert(isInside ? orderedLists.begin() + row : orderedLists.end(), list->handle);
        RenumberLists();
        NextSequenceNumber(changeStamp);
        return list;
    }
    /// Deletes a list with its items.
    void DeleteList(Handle handle) {
        ListClass* const list = this->Find(handle);
        if (list == nullptr) return;
        list->DeleteAllItems();
        std::erase(orderedLists, handle);
        this->Remove(handle);
        RenumberLists();
        NextSequenceNumber(changeStamp);
    }
    /// Tells the lists and their items where they stand.
    void RenumberLists() {
        int index = 0;
        ForEachInOrder([&](ListClass& list) {
            list.index = index++;
            list.UpdatePositions();
        });
    }

  protected:
    template <class Visit>
    void ForEachInOrder(const Visit& visit) const {
        for (const Handle handle : orderedLists) {
            if (ListClass* const list = this->Find(handle)) visit(*list);
        }
    }
    template <class Test>
    ListClass* FindFirst(const Test& test) const {
        for (const Handle handle : orderedLists) {
            ListClass* const list = this->Find(handle);
            if (list != nullptr && test(*list)) return list;
        }
        return nullptr;
    }
};
