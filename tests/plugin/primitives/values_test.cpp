// The settings, containers and EEPROM descriptions of the general primitive library.

#include "framework/runtime/identifiers.h"
#include "plugin/primitives/eeprom_settings.h"
#include "tests/allocation_sweep.h"
#include "tests/plugin/primitives/filled_map.h"

namespace {

using namespace nZVGPL4QLR100;
using tBytes = std::vector<u8>;
using tKeys = std::vector<u32>;
using tVector = tCloneableExternalizableVector;
using tHashMap = tCloneableExternalizableHashMap;

template <class T> tOwned<T> create(const char* name) { return createByName<T>(std::string("nZVGPL4QLR100::") + name); }

tSharedElement fieldWithID(u32 id) {
    tStatus2 status;
    return std::make_shared<tEEPROMField>(tFieldLayout{6, 8, 3, id, 2, 7}, status);
}
u32 idOf(const tSharedElement& element) { return castTo<tEEPROMField>(element.get())->getId(); }

// A form written by hand: numbers as 32-bit words, pointers as objects.
template <class... T> tBytes formFrom(const T&... items) {
    i32 status = 0;
    nZVORB100::tByteWriter writer;
    const auto write = [&](const auto& item) {
        if constexpr (std::is_integral_v<std::decay_t<decltype(item)>>)
            writer.writeU32(static_cast<u32>(item), status);
        else
            writer.writeObject(item, status);
    };
    (write(items), ...);
    return writer.takeBytes();
}

// Travels, but cannot be cloned.
class tStranger final : public tRegistered<tStranger, nZVORB100::iExternalizable> {
    void writeExternal(nZVORB100::iObjectWriter&, i32&) const override {}
    void readExternal(nZVORB100::iObjectReader&, i32&) override {}
};
REGISTER_CLASS_AS("tStranger", tStranger);

const tGeneralIdentifier kIdentifier({{1, 2, 3}}, "EEPROM", 7);

tOwned<tEEPROMSettings> filledSettings() {
    tStatus2 status;
    auto settings = create<tEEPROMSettings>("tEEPROMSettings");
    settings->setRuntimePrimitiveID(9, status);
    settings->setResourceIdentifier(kIdentifier, status);
    settings->descriptions->elements = {{1, filledMap()}, {2, fieldWithID(40)}};
    settings->wordA = 11, settings->wordB = 12, settings->wordC = 13;
    return settings;
}

void expectToSurvive(tOwned<iCloneableExternalizable> source, const tBytes& form) {
    i32 code = 0;
    const std::string name(source->getClass(code).getName());
    SCOPED_TRACE(name);
    EXPECT_EQ(formOf(*source), form);
    expectToSurviveDamage(*source);

    tOwned<iCloneableExternalizable> made;
    const auto check = [&](bool hasSucceeded) { EXPECT_TRUE(!hasSucceeded || formOf(*made) == form); };
    sweepAllocations([&](tStatus2& status) { made = copyOf(*source, status); }, check);
    sweepAllocations(
        [&](tStatus2& status) {
            made = createInstanceOf<iCloneableExternalizable>(name, status);
            if (made) raise(status, readForm(*made, form));
        },
        check);
    tStatus2 status;
    made = copyOf(*source, status);
    source.reset();
    check(true);
}

TEST(GeneralValues, SurviveCloningTheExternalFormAndDamageToIt) {
    tStatus2 status;
    auto general = create<tGeneralPrimitiveSettings>("tGeneralPrimitiveSettings");
    general->setRuntimePrimitiveID(9, status);
    general->setResourceIdentifier(kIdentifier, status);
    general->assignFrom(tGeneralPrimitiveSettings(), status); // leaves ID and identifier
    expectToSurvive(std::move(general), formFrom(9, 1, &kIdentifier));

    auto dispatcher = create<tGeneralAttributesDispatcherSettings>("tGeneralAttributesDispatcherSettings");
    dispatcher->identifiers = {7, 3, 7};
    expectToSurvive(std::move(dispatcher), formFrom(kNoPrimitive, 3, 7, 3, 7));

    const auto first = fieldWithID(40), second = fieldWithID(41);
    auto vector = create<tVector>("tCloneableExternalizableVector");
    vector->elements = {first, second};
    expectToSurvive(std::move(vector), formFrom(2, first.get(), second.get()));

    auto hashMap = create<tHashMap>("tCloneableExternalizableHashMap");
    hashMap->elements = {{8, first}, {9, second}};
    expectToSurvive(std::move(hashMap), formFrom(2, 8, first.get(), 9, second.get()));

    auto field = create<tEEPROMField>("tEEPROMField");
    field->initialize({6, 8, 3, 40, 2, 7}, status);
    expectToSurvive(std::move(field), formFrom(6, 8, 3, 40, 2, 7));

    expectToSurvive(filledMap(), formOf(*filledMap()));
    expectToSurvive(filledSettings(), formFrom(9, 1, &kIdentifier, 1, &*filledSettings()->descriptions, 11, 12, 13));
}

TEST(GeneralValues, SettingsLoseTheirIdentifierAndListsGrowOnReading) {
    tStatus2 status;
    const auto settings = filledSettings();
    EXPECT_EQ(readForm(*settings, formFrom(9, 0, 0, 1, 2, 3)), 0);
    EXPECT_FALSE(settings->identifier || settings->descriptions);
    settings->setResourceIdentifier(kIdentifier, status);
    settings->setResourceIdentifier(tEEPROMField(), status);
    EXPECT_TRUE(!settings->identifier && status.getCode() == 0);
    EXPECT_EQ(readForm(*settings, formFrom(9, 0, 1, &kIdentifier, 1, 2, 3)), -89000);

    tGeneralAttributesDispatcherSettings dispatcher;
    dispatcher.identifiers = {1};
    readForm(dispatcher, formFrom(9, 2, 7, 3));
    EXPECT_EQ(dispatcher.identifiers, (tKeys{1, 7, 3}));
}

TEST(GeneralValues, AssignFromTakesClonesAndLeavesTheBase) {
    tStatus2 status;
    const auto source = filledSettings();
    tEEPROMSettings target;
    EXPECT_EQ(formOf(target), formFrom(kNoPrimitive, 0, 1, &*target.descriptions, 0, 0, 1));
    target.assignFrom(*source, status);
    target.assignFrom(target, status);
    target.assignFrom(tGeneralPrimitiveSettings(), status);
    EXPECT_EQ(status.getCode(), -89000);
    EXPECT_EQ(formOf(target), formFrom(kNoPrimitive, 0, 1, &*source->descriptions, 11, 12, 13));

    status.clear();
    const auto fieldOf = [&](const tEEPROMSettings& settings) {
        return castTo<tEEPROMMap>(settings.descriptions->elements.at(1).get())->getField(10, status);
    };
    EXPECT_NE(fieldOf(target), fieldOf(*source));
    EXPECT_NE(fieldOf(*copyOf(*source, status)), fieldOf(*source));
}

TEST(Containers, PassOverEmptyElementsAndRepeatedKeys) {
    const auto first = fieldWithID(40), second = fieldWithID(41);
    const tStranger stranger;
    tVector vector;
    vector.elements = {second};
    EXPECT_EQ(readForm(vector, formFrom(3, first.get(), nullptr, second.get())), 0);
    EXPECT_EQ(formOf(vector), formFrom(3, second.get(), first.get(), second.get()));
    EXPECT_EQ(readForm(vector, formFrom(1, &stranger)), -89000);
    EXPECT_FALSE(vector.elements.at(3));

    tHashMap map;
    EXPECT_EQ(readForm(map, formFrom(3, 5, first.get(), 6, nullptr, 5, second.get())), 0);
    EXPECT_EQ(formOf(map), formFrom(1, 5, first.get()));
    EXPECT_EQ(readForm(map, formFrom(1, 7, &stranger)), -89000);
    EXPECT_FALSE(map.elements.at(7));
}

TEST(Containers, ShareTheirElementsUnlessClonedDeeply) {
    tStatus2 status;
    tHashMap source, shallow;
    source.elements = {{1, fieldWithID(40)}, {2, nullptr}};
    const std::weak_ptr<iCloneableExternalizable> element = source.elements[1];
    shallow.assign(source);
    const auto deep = source.cloneDeep(status);
    source.destroyElements(status);
    EXPECT_TRUE(source.elements.empty());
    EXPECT_EQ(shallow.elements[1], element.lock());
    shallow.destroyElements(status);
    EXPECT_TRUE(element.expired());
    EXPECT_EQ(idOf(deep->elements[1]), 40u);
    EXPECT_FALSE(deep->elements.at(2));
}

TEST(EEPROMField, ChecksItsLayout) {
    constexpr struct {
        tFieldLayout layout;
        i32 code;
        u32 size = 0, stride = 0;
    } kCases[] = {{{.type = 1}, 0, 4, 4},
                  {{.type = 2, .size = 2}, 0, 2, 2},
                  {{.type = 3, .stride = 4}, 0, 1, 4},
                  {{.type = 4}, 0, 4, 4},
                  {{.type = 5}, 0, 4, 4},
                  {{.type = 6, .size = 9}, 0, 9, 9},
                  {{.type = 7}, 0, 16, 16},
                  {{.type = 6}, -228910},
                  {{.type = 0}, -228914},
                  {{.type = 8, .size = 1}, -228914},
                  {{.type = 2, .size = 4, .stride = 1}, -228915},
                  {{.type = 1, .stride = 2}, -228919}};
    for (const auto& [layout, code, size, stride] : kCases) {
        tStatus2 status;
        const tEEPROMField field(layout, status);
        EXPECT_EQ(status.getCode(), code) << layout.type;
        EXPECT_TRUE(code || (field.getSize() == size && field.getStride() == stride)) << layout.type;
    }
}

TEST(EEPROMField, ComparesLayoutAndElementsButNotTheGaps) {
    tStatus2 status;
    const tEEPROMField field({.type = 3, .count = 1, .stride = 2}, status);
    const tEEPROMField other({.type = 3, .id = 1, .count = 1, .stride = 2}, status);
    EXPECT_TRUE(field.equals(tBytes{1, 2, 3}, field, tBytes{1, 9, 3}, status));
    EXPECT_FALSE(field.equals(tBytes{1, 2, 3}, field, tBytes{1, 2, 9}, status));
    EXPECT_FALSE(field.equals({}, other, {}, status));
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_FALSE(field.equals(tBytes{1, 2, 3}, field, tBytes{1, 2}, status));
    EXPECT_EQ(status.getCode(), -228930);
}

TEST(EEPROMMap, OperationsChangeWhatTheyShouldAndNothingOnAnError) {
    static tBytes two(2), one(1);
    const struct {
        void (*operation)(tEEPROMMap&, tStatus2&);
        i32 code;
        tKeys dirty = {20};
    } cases[] = {
        {[](auto& m, auto& s) { m.addField(1, {.type = 1, .address = 12}, s); }, 0, {1, 20}},
        {[](auto& m, auto& s) { m.addField(1, {.type = 1, .address = 13}, s); }, -228930},
        {[](auto& m, auto& s) { m.addField(1, {.type = 1, .count = 0x40000000}, s); }, -228930},
        {[](auto& m, auto& s) { m.addField(1, {.type = 1, .address = 0xFFFFFFFE}, s); }, -228930},
        {[](auto& m, auto& s) { m.addField(1, {.type = 8}, s); }, -228914},
        {[](auto& m, auto& s) { m.addField(10, {.type = 3}, s); }, -228935},
        {[](auto& m, auto& s) {
             m.writeField(10, tBytes{5, 6}, 1, s);
         },
         0},
        {[](auto& m, auto& s) {
             m.writeField(10, tBytes{5, 7}, 1, s);
         },
         0,
         {10, 20}},
        {[](auto& m, auto& s) { m.writeField(10, two, 3, s); }, -228918},
        {[](auto& m, auto& s) { m.writeField(10, one, 0, s); }, -50003},
        {[](auto& m, auto& s) { m.writeField(11, two, 0, s); }, -228934},
        {[](auto& m, auto& s) { m.readField(10, one, 0, s); }, -50003},
        {[](auto& m, auto& s) { m.readField(10, two, 3, s); }, -228918},
        {[](auto& m, auto& s) { m.setImage(two, s); }, -50003},
        {[](auto& m, auto& s) { m.markDirty(30, s); }, 0, {20, 30}},
        {[](auto& m, auto& s) { m.markDirty(31, s); }, -228934},
        {[](auto& m, auto& s) { m.clearDirty(20, s); }, 0, {}},
        {[](auto& m, auto& s) { m.clearDirty(21, s); }, -228934},
        {[](auto& m, auto& s) { m.markAllDirty(s); }, 0, {10, 20, 30}},
        {[](auto& m, auto& s) {
             tFailingAllocation none(0);
             m.initialize(8, 0, s);
         },
         -228932},
    };
    int row = 0;
    for (const auto& [operation, code, dirty] : cases) {
        SCOPED_TRACE(row++);
        tStatus2 status, good;
        const auto map = filledMap();
        operation(*map, status);
        EXPECT_EQ(status.getCode(), code);
        EXPECT_EQ(map->getDirtyFieldKeys(good), dirty);
        EXPECT_TRUE(code == 0 || formOf(*map) == formOf(*filledMap()));
    }

    tStatus2 status;
    const auto map = filledMap();
    map->readField(10, two, 2, status);
    EXPECT_EQ(two, (tBytes{9, 10}));
    EXPECT_EQ(map->getFieldKeys(status), (tKeys{10, 20, 30}));
    map->initialize(4, 0, status);
    EXPECT_TRUE(std::ranges::equal(map->getImage(status), tBytes(4)));
}

TEST(EEPROMMap, ChecksWhatCameFromAStream) {
    tHashMap fields;
    fields.elements = {{1, fieldWithID(40)}, {2, std::make_shared<tVector>()}};
    tEEPROMMap map;
    ASSERT_EQ(readForm(map, formFrom(0, 0, &fields, 1, 3)), 0);
    for (const auto& [key, code] : {std::pair(1u, -228930), {2u, -89000}, {3u, -89000}}) {
        tStatus2 read, written;
        tBytes bytes(3);
        map.readField(key, bytes, 0, read);
        map.writeField(key, bytes, 0, written);
        EXPECT_TRUE(read.getCode() == code && written.getCode() == code) << key;
    }

    tStatus2 status;
    EXPECT_EQ(readForm(map, formFrom(0, 0, &kIdentifier, 0)), -89000);
    EXPECT_EQ(map.getFieldKeys(status), tKeys());
}

}
