#include "host/accessories.h"

#include "host/name_lists.h"
#include "host/numbers.h"
#include "host/product.h"

#include <iterator>
#include <set>
#include <sstream>

namespace {

// Only the plug-in knows them. They are product numbers, as "0x44A".
std::vector<std::string> listFittingProducts(const tDeviceDescriptor& board, const tModule& plugin, tStatus2& status) {
    std::stringstream lines;
    plugin.list("accessories", {toListingWord(board)}, lines, status);
    return {std::istream_iterator<std::string>(lines), {}};
}

// Connectors count from 0.
std::vector<std::string> listConnectors(const tDeviceDescriptor& board) {
    std::set<std::u16string_view> names;
    std::vector<std::string> numbers;
    for (const nBoards::tPin& pin : board.connector->pinout)
        if (names.insert(pin.connector).second) numbers.push_back(std::to_string(numbers.size()));
    return numbers;
}

}

std::vector<tAccessory> toAccessories(const std::vector<std::string>& words, const tDeviceDescriptor& board,
                                      const tModule& plugin, tStatus2& status) {
    if (words.empty()) return {};
    const std::string boardName = board.getDisplayName();
    if (!board.connector) throw tUsageError("A " + boardName + " has no connector for an accessory");
    const std::vector<std::string> products = listFittingProducts(board, plugin, status),
                                   connectors = listConnectors(board);
    if (status.isFatal()) return {};

    std::vector<tAccessory> accessories;
    std::vector<std::string> free = connectors;
    for (const std::string& word : words) {
        const std::size_t mark = word.find('@');
        const std::string product = word.substr(0, mark), connector = mark == word.npos ? "0" : word.substr(mark + 1);
        const auto productID = findInteger<u32>(product), number = findInteger<u32>(connector);
        if (std::ranges::count(products, productID, findInteger<u32>) == 0)
            throw tUsageError("'" + product + "' is no accessory for a " + boardName + "; expected: " + join(products));
        if (!number || *number >= connectors.size())
            throw tUsageError("'" + connector + "' is no connector of a " + boardName +
                              "; expected: " + join(connectors));
        if (std::erase(free, connectors[*number]) == 0)
            throw tUsageError("Connector " + connector + " has an accessory already, so '" + word +
                              "' cannot be cabled; free connectors: " + join(free));
        accessories.push_back({*productID, *number});
    }
    return accessories;
}
