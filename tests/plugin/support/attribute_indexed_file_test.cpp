// Files whose records are found by attribute values.

#include "plugin/support/attribute_indexed_file.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVQLR100::nZVAIF100;

struct tFile final : iOpenedFile {
    std::size_t read(const iSerializableAttribute&, std::span<std::byte>, tStatus2&) override { return 0; }
};

struct tFormat final : iAttributeIndexedFile {
    explicit tFormat(std::string end) : ending(std::move(end)) { getFormatRegistry().push_back(this); }
    ~tFormat() override { std::erase(getFormatRegistry(), this); }
    bool accepts(const std::string& fileName, tStatus2&) const override { return fileName.ends_with(ending); }
    std::unique_ptr<iOpenedFile> openFile(const std::string&, tStatus2&) const override {
        return std::make_unique<tFile>();
    }
    const std::string ending;
};

TEST(AttributeIndexedFile, IsOpenedByTheOnlyFormatThatAcceptsIt) {
    const auto open = [](const char* name) {
        tStatus2 status;
        const auto file = iAttributeIndexedFile::open(name, status);
        EXPECT_EQ(file != nullptr, status.getCode() == 0);
        return status.getCode();
    };
    EXPECT_EQ(open("filter.a"), -24501);
    const tFormat first("a"), second(".a"), third("b");
    EXPECT_EQ(open("filter.a"), -24502);
    EXPECT_EQ(open("filter.b"), 0);
    EXPECT_EQ(open("filter.c"), -24501);
}

}
