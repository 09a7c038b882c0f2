/*
 * Passes on the identifier and model that the engine's Device reports.
 */
using Engine.Machine;

namespace Framework.App;

public static class DeviceUtil
{
    public static string DeviceIdentifier => Device.Identifier;
    public static string DeviceModel => Device.Model;
}
