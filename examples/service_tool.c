/* A service tool in plain C: calls each function of the plug-in's public header on the board "Dev1", tells what
 * happened, and fails when a result is wrong. simulated_board.cpp plugs that board in. The README tells how to
 * build both against the installed libraries. */

#include <stdio.h>
#include <string.h>
#include <zvqlru_service.h>

static int failures = 0;

static void report(const char* what, int32_t status, int32_t expected, int isRight) {
    const int good = status == expected && isRight;
    printf("%-46s status %6ld  %s\n", what, (long)status, good ? "ok" : "WRONG");
    failures += !good;
}

static void useEEPROM(const char* device) {
    const uint8_t serial[3] = {0xDE, 0xAD, 0x01}, revision = 7, expected[5] = {0xDE, 0xAD, 0x01, 0x5A, 7};
    uint8_t bytes[5] = {0};

    int32_t status = readEEPROM(device, 0, bytes);
    report("read the low byte of the product ID", status, 0, bytes[0] == 0xAF);
    report("write three bytes at 900", writeEEPROM_MultiByte(device, 900, serial, sizeof serial), 0, 1);
    report("write one byte at 903", writeEEPROM(device, 903, 0x5A), 0, 1);
    report("set one byte at 904", setEEPROM(device, 904, &revision), 0, 1);
    status = readEEPROM_MultiByte(device, 900, bytes, sizeof bytes);
    report("read all five back", status, 0, memcmp(bytes, expected, sizeof bytes) == 0);
    report("read from a device that is not there", readEEPROM("Dev9", 0, bytes), -50401, 1);
}

static void useFirmware(const char* device) {
    const uint8_t image[4] = {1, 2, 3, 4}, request[3] = {0xAA, 0xBB, 0xCC};
    uint8_t reply[2] = {0};
    int32_t status = 0; /* after an error the later calls do nothing */

    downloadFlash(device, 1, image, sizeof image, &status);
    report("download a region of the flash memory", status, 0, 1);
    forceBootstrapUpdate(device, &status);
    report("force an update of the bootstrap", status, 0, 1);
    forceFirmwareUpdate(device, &status);
    report("force an update of the firmware", status, 0, 1);
    sendNessardMessage(device, 0x81, 0x0102, 0x0304, 0x0506, sizeof request, sizeof reply, request, reply, &status);
    report("send a message, which the board repeats", status, 0, memcmp(reply, request, sizeof reply) == 0);
}

int main(void) {
    useEEPROM("Dev1");
    useFirmware("Dev1");
    return failures != 0;
}
