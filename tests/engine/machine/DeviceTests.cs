/*
 * Checks that Device.LowMemory is raised once each time memory turns short, whatever its listeners
 * do.
 */
using Engine.Machine;
using Engine.Tests.Objects;

namespace Engine.Tests.Machine;

public sealed class DeviceTests : Stage
{
    [Fact]
    public void Short_memory_is_told_once_and_a_listener_that_fails_ends_only_itself()
    {
        Action broken = () => throw new InvalidOperationException("broken"), sound = () => Note("told");
        // Added first, so that its exception comes before the other listener's turn.
        Device.LowMemory += broken;
        Device.LowMemory += sound;
        foreach (var isLow in new[] { true, true, false, true })
        {
            Note(isLow ? "low" : "enough");
            Device.NoticeMemory(isLow);
            RunFrame();
        }
        // Ends the shortage, so that a later one is news again.
        Device.NoticeMemory(false);
        Device.LowMemory -= broken;
        Device.LowMemory -= sound;

        Assert.Equal("low told low enough low told", Read());
        Assert.Equal(2, Errors.Count);
    }
}
