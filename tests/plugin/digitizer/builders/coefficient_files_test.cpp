// Finding a digitizer's filter coefficients in their files.

#include "plugin/digitizer/builders/coefficient_files.h"

#include "plugin/digitizer/builders/approx_search.h"
#include "plugin/digitizer/graph/coefficient_keys.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVHSDE4QLR100;
using namespace nZVQLR100::nZVAIF100;

// The size of a record tells its file and its key.
struct tNameFile final : iOpenedFile {
    explicit tNameFile(std::string fileName) : name(std::move(fileName)) {}
    std::size_t read(const iSerializableAttribute& key, std::span<std::byte>, tStatus2&) override {
        return name.size() + key.serialize().size();
    }

    const std::string name;
};

struct tNameFormat final : iAttributeIndexedFile {
    bool accepts(const std::string& fileName, tStatus2&) const override { return fileName.ends_with(".ind"); }
    std::unique_ptr<iOpenedFile> openFile(const std::string& fileName, tStatus2&) const override {
        ++opened;
        return std::make_unique<tNameFile>(fileName);
    }

    mutable int opened = 0;
};

TEST(CoefficientFiles, AreOpenedOnceForEachPath) {
    tStatus2 refused, status;
    EXPECT_FALSE(openSharedCoefficientFile("a.ind", refused));
    EXPECT_EQ(refused.getCode(), -24501);

    const tNameFormat format;
    iAttributeIndexedFile::getFormatRegistry() = {&format};
    const auto first = openSharedCoefficientFile("a.ind", status),
               second = openSharedCoefficientFile("other.ind", status);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(openSharedCoefficientFile("a.ind", status), first);
    EXPECT_EQ(format.opened, 2);
    closeSharedCoefficientFiles();
    EXPECT_EQ(second->read(tSerializableU32(12), {}, status), 12u);
    EXPECT_NE(openSharedCoefficientFile("a.ind", status), first);
    closeSharedCoefficientFiles();
    iAttributeIndexedFile::getFormatRegistry().clear();
}

TEST(CoefficientFiles, AreNamedByAPropertyOfTheDevice) {
    tConfigurationStore store;
    const nZVORB100::tGUID with{{1}}, without{{2}};
    store.addDevice({.guid = with, .name = u"Dev1", .texts = {{0xB8C00108, u"filters.ind"}}});
    store.addDevice({.guid = without, .name = u"Dev2"});
    const auto read = [](const IwqsObjectEZPtr& device) {
        tStatus2 status;
        const std::u16string text = readDeviceStringProperty(device, status);
        return std::pair(text, status.getCode());
    };
    EXPECT_EQ(read({store, with}).first, u"filters.ind");
    EXPECT_EQ(read({store, without}).second, -50401);
    EXPECT_EQ(read({}).second, -50004);
}

TEST(ApproxSearch, TakesItsScaleFromTheReference) {
    EXPECT_TRUE(approxLessThanValue({1.0}, 1.0 + 1e-12));
    EXPECT_FALSE(approxLessThanValue({1.0}, 1.0 + 1e-14));
    EXPECT_TRUE(approxGreaterThanValue({0.0}, -1e-12));
    EXPECT_FALSE(approxGreaterThanValue({0.0}, -1e-14));
}

}
