using System.Diagnostics;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Tests.Shared;

/// <summary>
/// All test programs start together and share the processors. The others step back behind the three longest, for which everybody would have
/// to wait in the end.
/// </summary>
internal static class Courtesy
{
    [ModuleInitializer]
    internal static void StepBack()
    {
        if (Assembly.GetExecutingAssembly().GetName().Name is "Fights.Tests" or "Screens.Tests" or "City.Tests")
            return;
        using var program = Process.GetCurrentProcess();
        program.PriorityClass = ProcessPriorityClass.BelowNormal;
    }
}
