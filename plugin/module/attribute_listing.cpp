// Lists the defaults and ranges that the experts of a board start from, by running the initializers that they run.

#include "plugin/boards/attributes/initializers.h"
#include "plugin/module/attribute_maker.h"
#include "plugin/module/attribute_text.h"
#include "plugin/support/listing.h"

#include <charconv>

namespace nZVQLX100 {
namespace {

struct tKind {
    tExpertKind kind;
    std::string_view word, name;
};
constexpr tKind kKinds[]{
    {tExpertKind::aiDevice, "AIdev", "analog input, device"},
    {tExpertKind::aiTiming, "AItim", "analog input, timing"},
    {tExpertKind::aiChannel, "AIch", "analog input, channel"},
    {tExpertKind::aoDevice, "AOdev", "analog output, device"},
    {tExpertKind::aoTiming, "AOtim", "analog output, timing"},
    {tExpertKind::aoChannel, "AOch", "analog output, channel"},
    {tExpertKind::cdioDevice, "CDdev", "clocked digital lines, device"},
    {tExpertKind::cdioTiming, "CDtim", "clocked digital lines, timing"},
    {tExpertKind::cdioChannel, "CDch", "clocked digital lines, channel"},
};

constexpr const char* kTypes[]{"i32", "u32", "u64", "f64", "str", "list"}; // in the order of tAttributeMaker::tMade

void writeExactly(const tAttributeMaker::tAsked& asked, std::ostream& output) {
    output << asked.step->id << ' ' << kTypes[asked.attribute.index()] << ' ';
    std::visit(
        [&](const auto& made) {
            output << tExactText()(made->getDefaultValue()) << ' ' << rangeOf(*made, tExactText()) << '\n';
        },
        asked.attribute);
}

void writeReadably(const tAttributeMaker::tAsked& asked, std::ostream& output) {
    const tAttributeInfo& info = *findAttribute(asked.step->id);
    const tReadableText text{&info};
    output << std::right << std::setw(7) << info.number << "  " << std::left << std::setw(34) << info.name
           << std::setw(60) << info.description;
    std::visit(
        [&](const auto& made) {
            const std::string range = rangeOf(*made, text);
            output << std::setw(range.empty() ? 0 : 26) << text(made->getDefaultValue()) << range << '\n';
        },
        asked.attribute);
}

void writeTitle(const tDeviceDescriptor& board, const tKind& kind, std::ostream& output) {
    output << board.getDisplayName() << ", " << kind.name << "\n number  " << std::left << std::setw(34) << "name"
           << std::setw(60) << "description" << std::setw(26) << "default"
           << "allowed\n";
}

void writeList(const tDeviceDescriptor& board, const tKind& kind, bool exactly, std::ostream& output,
               tStatus2& status) {
    const tAttributeInitializer initialize = getInitializer(kind.kind, board, status);
    tAttributeMaker attributes(initialize.steps);
    initialize(attributes, status);
    if (status.isFatal()) return;
    if (!exactly) writeTitle(board, kind, output);
    for (const auto& asked : attributes.getAttributes()) (exactly ? writeExactly : writeReadably)(asked, output);
}

void writeAllLists(bool exactly, std::ostream& output, tStatus2& status) {
    for (const tDeviceDescriptor& board : nBoards::getDeviceDescriptors())
        for (const tKind& kind : kKinds) {
            if (!hasExpert(board, kind.kind)) continue;
            if (exactly)
                output << std::hex << board.productID << std::dec << ' ' << kind.word << '\n';
            else
                output << '\n';
            writeList(board, kind, exactly, output, status);
        }
}

u32 readProductID(std::string_view word) {
    if (word.starts_with("0x")) word.remove_prefix(2);
    u32 product = 0;
    const auto [end, error] = std::from_chars(word.begin(), word.end(), product, 16);
    return end == word.end() ? product : 0;
}

// The words: "--exact" if wanted, then a product and a kind of expert, or nothing for all of them.
void listAttributes(const std::vector<std::string>& words, std::ostream& output, tStatus2& status) {
    const bool exactly = !words.empty() && words.front() == "--exact";
    const std::span wanted = std::span(words).subspan(exactly);
    if (wanted.empty()) return writeAllLists(exactly, output, status);
    const auto kind = std::ranges::find(kKinds, wanted.back(), &tKind::word);
    if (kind == std::end(kKinds)) return raise(status, kUndefined);
    if (const tDeviceDescriptor* board = findDeviceDescriptor(readProductID(wanted.front()), status))
        writeList(*board, *kind, exactly, output, status);
}

const tListing listing("attributes", listAttributes);

}
}
