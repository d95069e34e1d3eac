#include "framework/platform/device_tree.h"

#include <mutex>
#include <utility>

namespace {

struct tTreeHolder {
    std::mutex lock;
    std::shared_ptr<iDeviceTree> tree;
};

tTreeHolder& holder() {
    static tTreeHolder& instance = *new tTreeHolder; // never destroyed: a task may be a global object
    return instance;
}

}

std::shared_ptr<iDeviceTree> iDeviceTree::getDeviceTree() {
    const std::lock_guard guard(holder().lock);
    return holder().tree;
}

std::shared_ptr<iDeviceTree> iDeviceTree::setDeviceTree(std::shared_ptr<iDeviceTree> tree) {
    const std::lock_guard guard(holder().lock);
    return std::exchange(holder().tree, std::move(tree));
}
