using System.Runtime.CompilerServices;
using Framework.Base;

namespace Tests.Shared;

/// <summary>Writes the framework's reports to the log that tests listen to, as the application does once it runs.</summary>
internal static class Reports
{
    [ModuleInitializer]
    internal static void Write() => Log.InitLogger(new EngineLogger());
}
