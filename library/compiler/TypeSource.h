#pragma once

#include <array>
#include <map>
#include <set>
#include <vector>

#include "Vocabulary.h"

/// A fixture type as the library's text describes it, line by line. It is turned into the records that the console
/// reads when the description is complete.
class TypeSource {
  public:
    /// Begins with the line that names the type, behind the word "type".
    TypeSource(const Vocabulary& vocabulary, SourceLine& line);

    /// Takes the next line of the description; false for one that is no part of it.
    bool Read(SourceLine& line);
    /// Writes the record of the type.
    void Write(ShowFileStream& stream);

    Handle handle() const { return handle_; }

  private:
    /// What one attribute does on a channel.
    struct Function {
        const AttributeWord* attribute;
        std::vector<std::pair<std::int32_t, int>> curve;  ///< value, and the DMX value that stands for it
        std::vector<LibraryValueRange> ranges;
        std::vector<std::int32_t> slotEntries;  ///< of a wheel or switch
    };
    /// A component of a mixed colour.
    struct Component {
        const char* name;
        int number;    ///< among the three
        bool isAdded;  ///< light of that colour is added, not taken out of white
    };
    struct Channel {
        SourceLine line;
        QString name;
        int part;
        int channel;
        int fineChannel;  ///< 0: the channel has 8 bits
        const Component* component = nullptr;
        std::vector<Function> functions = {};
        int lastDmx = -1;
    };
    static const Component components[6];

    void ReadChannel(SourceLine& line);
    void ReadSpan(SourceLine& line);
    Function& GetFunction(Channel& channel, const AttributeWord& attribute);
    void AddSlot(Function& function, const SourceLine& line, const QString& name, std::pair<int, int> dmx);

    void AddMixRows(const Channel& channel);
    void AddRows(const Channel& channel, const Function& function);
    void AddRow(const Channel& channel, int number, LibraryChannel row);
    LibraryAttributeCondition MakeCondition(const Channel& channel, const Function& function);
    void AddAttribute(const AttributeWord& word, const Function& function);
    void AddImpliedAttributes();
    void AddSimpleAttribute(std::uint32_t id, std::int32_t from, std::int32_t to);
    void AddModes(std::uint32_t id, const std::set<std::int32_t>& modes);
    void AddEncoderPages();
    int AddPages(const LibraryAttributeGroup& group, int firstPage, const ModeWord* mode);
    bool IsDimmedByColors() const;

    const Vocabulary& vocabulary_;
    Handle handle_;
    SourceLine line_;
    int part_ = 1;
    bool isUndimmed_ = false;
    std::vector<Channel> channels_;
    LibraryFixtureClass type_;
    std::map<std::uint32_t, LibraryAttributeCondition> conditions_;  ///< when an attribute applies
    std::map<std::uint32_t, std::set<std::int32_t>> modes_;          ///< that the type uses, by their attribute
};
