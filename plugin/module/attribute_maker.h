/*
 * Takes the place of an expert's attributes while an initializer runs. Each request creates a new
 * attribute, even for an ID that was asked for before, and records it with the step that describes
 * it. The type of the step's setting selects the attribute's type through the overloads of make.
 * The maker owns the attributes, so the pointers it returns end with it.
 */
#pragma once
// Makes each attribute that an initializer asks for, and keeps it.

#include "framework/attributes/attribute_observable.h"
#include "framework/attributes/provider.h"
#include "plugin/boards/attributes/step.h"

#include <algorithm>
#include <memory>

namespace nZVQLX100 {

class tAttributeMaker final : public nZVORB100::tInterface<tAttributeMaker, nZVMEL200::iAttributeProvider> {
  public:
    using tMade = std::variant<std::unique_ptr<tAttributeObservable<i32>>, std::unique_ptr<tAttribute<u32>>,
                               std::unique_ptr<tAttribute<u64>>, std::unique_ptr<tAttribute<double>>,
                               std::unique_ptr<tAttribute<tText>>, std::unique_ptr<tAttribute<tTexts>>>;
    struct tAsked {
        const tStep* step;
        tMade attribute;
    };

    // The list tells the types. Only attributes in it are requested.
    explicit tAttributeMaker(std::span<const tStep* const> list) : steps(list) {}

    // The attributes are in the order in which they were asked for.
    const std::vector<tAsked>& getAttributes() const { return asked; }

    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2&) override {
        const tStep* step = *std::ranges::find(steps, id, &tStep::id);
        asked.push_back({step, std::visit([&](const auto& setting) { return make(id, setting); }, step->setting)});
        // Earlier pointers stay valid when the vector grows, because only the owning pointers move
        // and not the attributes.
        return std::visit([](const auto& made) -> nZVMEL200::iAttribute* { return made.get(); },
                          asked.back().attribute);
    }
    nZVMEL200::iAttribute* getAttribute(u32 id, std::u16string_view, tStatus2& status) override {
        return getAttribute(id, status);
    }

  private:
    // For i32 and text views the plain overloads below win over this template, so i32 becomes
    // observable and a view becomes a tText.
    template <class T> static tMade make(u32 id, const tDefault<T>&) { return std::make_unique<tAttribute<T>>(id); }
    static tMade make(u32 id, const tDefault<i32>&) { return std::make_unique<tAttributeObservable<i32>>(id); }
    static tMade make(u32 id, const tDefault<std::u16string_view>&) { return std::make_unique<tAttribute<tText>>(id); }
    static tMade make(u32 id, tEmptyText) { return std::make_unique<tAttribute<tTexts>>(id); }
    static tMade make(u32, tOmitted) { return {}; }

    std::span<const tStep* const> steps;
    std::vector<tAsked> asked;
};

}
