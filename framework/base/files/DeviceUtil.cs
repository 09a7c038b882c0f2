/*
 * Reads the device's identifier and model from the engine on each access.
 */
using Engine.Machine;

namespace Framework.Base;

public static class DeviceUtil
{
    public static string DeviceIdentifier => Device.Identifier;
    public static string DeviceModel => Device.Model;
}
