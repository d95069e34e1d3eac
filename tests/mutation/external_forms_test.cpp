// Damaged external forms of every registered class that has one.

#include "framework/runtime/resource_identifier.h"
#include "tests/mutation/mutation_run.h"
#include "tests/plugin/primitives/filled_map.h"

namespace {

using namespace nZVORB100;
using tObjects = std::vector<tOwned<iExternalizable>>;

std::vector<u8> withClassName(const iExternalizable& object) {
    tByteWriter writer;
    i32 status = 0;
    writer.writeObject(&object, status);
    EXPECT_EQ(status, 0);
    return writer.takeBytes();
}

tOwned<iExternalizable> readWithClassName(std::span<const u8> form, i32& status) {
    return tOwned<iExternalizable>(tByteReader(form).readObject(status));
}

// Fills an object of any class: it makes up short lists, texts and nested objects. Where the object refuses a number or
// a nested object, such as the size of a block, the next attempt offers the next one.
class tInventingReader final : public iObjectReader {
  public:
    tInventingReader(tMutator& source, const tObjects& candidates) : mutator(source), nested(candidates) {}

    tOwned<iExternalizable> fill(const std::string& className) {
        for (int attempt = 0; attempt < 20'000; ++attempt) {
            auto object = createByName<iExternalizable>(className);
            i32 status = 0;
            used = 0;
            object->readExternal(*this, status);
            if (status >= 0) return object;
            choices.resize(used);
            ++choices.at(used - 1);
        }
        return nullptr;
    }

    u8 readU8(i32&) override { return 1; }
    i16 readI16(i32&) override { return -2; }
    u16 readU16(i32&) override { return 3; }
    i32 readI32(i32& status) override { return static_cast<i32>(readU32(status)); }
    u32 readU32(i32& status) override { return choose(1 + mutator.below(2), status); }
    u64 readU64(i32&) override { return 4; }
    std::string readText(i32&) override { return "text"; }
    std::u16string readWideText(i32&) override { return u"wide"; }
    iExternalizable* readObject(i32& status) override {
        std::size_t proposal = mutator.below(nested.size());
        if (mutator.oneIn(2)) // most optional objects are identifiers
            while (!castTo<iResourceIdentifier>(nested[proposal % nested.size()].get())) ++proposal;
        return readWithClassName(withClassName(*nested[choose(proposal, status) % nested.size()]), status).release();
    }

  private:
    u32 choose(std::size_t proposal, i32 status) {
        if (status < 0) return 0;
        if (used == choices.size()) choices.push_back(static_cast<u32>(proposal));
        return choices[used++];
    }

    tMutator& mutator;
    const tObjects& nested;
    std::vector<u32> choices;
    std::size_t used = 0;
};

// Of each class a new object and a filled one.
std::vector<std::vector<u8>> makeValidForms() {
    std::vector<std::string> names;
    tObjects objects;
    for (const std::string& name : getRegisteredClassNames()) {
        tStatus2 hasNoForm;
        auto object = createInstanceOf<iExternalizable>(name, hasNoForm);
        if (!object) continue;
        names.push_back(name);
        objects.push_back(std::move(object));
    }
    std::cout << names.size() << " classes\n";
    objects.push_back(filledMap());
    tMutator mutator(0);
    for (const std::string& name : names) {
        auto filled = tInventingReader(mutator, objects).fill(name);
        EXPECT_TRUE(filled) << name;
        if (filled) objects.push_back(std::move(filled));
    }
    std::vector<std::vector<u8>> forms;
    for (const auto& object : objects) forms.push_back(withClassName(*object));
    return forms;
}

// What was accepted can be copied, used, written, and read again.
void use(const iExternalizable& object) {
    tStatus2 status;
    const std::vector<u8> form = withClassName(object);
    const auto again = readWithClassName(form, status.plain());
    ASSERT_EQ(status.getCode(), 0);
    EXPECT_EQ(withClassName(*again), form);
    if (const auto* cloneable = castTo<iCloneableExternalizable>(&object)) { EXPECT_TRUE(copyOf(*cloneable, status)); }
    if (const auto* map = castTo<nZVGPL4QLR100::tEEPROMMap>(&object))
        for (const u32 key : map->getFieldKeys(status)) {
            std::array<u8, 16> element;
            tStatus2 anyOutcome;
            map->readField(key, element, 1, anyOutcome);
        }
}

TEST(Mutation, ExternalForms) {
    const auto forms = makeValidForms();
    runMutations({.usualInputs = 4000, .largestAllocation = 256 << 10}, [&](tMutator& mutator) {
        std::vector<u8> form = mutator.pick(forms);
        // Mostly the name stays: it ends behind two type marks, its length and its characters.
        const std::size_t kept = mutator.oneIn(16) ? 0 : 6 + form[2];
        const auto rest = mutator.mutate({form.begin() + kept, form.end()}, mutator.pick(forms));
        form.resize(kept);
        form.insert(form.end(), rest.begin(), rest.end());
        i32 code = 0;
        if (const auto object = readWithClassName(form, code)) use(*object);
        return code;
    });
}

}
