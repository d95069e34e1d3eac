/* The functions that the plug-in gives service and manufacturing tools. This header is C99.
 *
 * Every call stands alone: it finds the device of this machine by its name, such as "Dev1", does its work and leaves
 * nothing open. Names are in the system's code page. A status is 0, a warning (positive) or an error (negative):
 *
 *   -50004       the name is null, or a pointer to bytes whose count is not 0
 *   -50401       there is no device of that name
 *   -50352       out of memory
 *   -2147467259  the process has no configuration store, and so no devices at all: they come from the program that
 *                hosts the plug-in
 *
 * None of the functions asks for a password or checks what it sends. */
#ifndef ZVQLRU_SERVICE_H
#define ZVQLRU_SERVICE_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

/* The EEPROM, by byte address. These return the status, which can also be:
 *
 *   -50003   an address lies behind the end of the EEPROM
 *   -200152  the device has no EEPROM
 *   -223747  the plug-in does not know the product
 *
 * Tasks use changed calibration constants after the device's next bring-up. */
int32_t readEEPROM(const char* device, uint32_t address, uint8_t* value);
int32_t readEEPROM_MultiByte(const char* device, uint32_t address, uint8_t* buffer, uint32_t count);
/* Writes at once. */
int32_t writeEEPROM(const char* device, uint32_t address, uint8_t value);
/* Changes all of the bytes or none. */
int32_t writeEEPROM_MultiByte(const char* device, uint32_t address, const uint8_t* buffer, uint32_t count);
/* Stages one byte and commits it. Unlike the two above, it leaves a lab board's internal route connected meanwhile. */
int32_t setEEPROM(const char* device, uint32_t address, const uint8_t* value);

/* Flash memory, firmware and messages. These read *status first: on an error they do nothing, and a warning stays
 * unless an error follows. The pointer may be null. */

/* Sends one region of the flash memory as a whole. */
void downloadFlash(const char* device, int32_t region, const uint8_t* data, uint32_t length, int32_t* status);
void forceBootstrapUpdate(const char* device, int32_t* status);
void forceFirmwareUpdate(const char* device, int32_t* status);
/* Sends a request over the device's message channel and fills `reply`, which may be null, with replyLength bytes. The
 * header is passed on as it is. */
void sendNessardMessage(const char* device, uint8_t headerByte, uint16_t headerWord1, uint16_t headerWord2,
                        uint16_t headerWord3, uint16_t requestLength, uint16_t replyLength, const uint8_t* request,
                        uint8_t* reply, int32_t* status);

#ifdef __cplusplus
}
#endif

#endif
