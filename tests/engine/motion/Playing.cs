using Engine.Tests.Objects;
using Tests.Shared;

namespace Engine.Tests.Motion;

internal static class Playing
{
    private const double Frame = 1 / 64.0;

    /// <summary>Lets time pass in frames of everyday length.</summary>
    public static void Play(this Stage stage, double seconds)
    {
        for (; seconds > Frame; seconds -= Frame)
            stage.RunFrame(Frame);
        stage.RunFrame(seconds);
    }

    /// <summary>Holds for what runs for a long time: after a while, its frames make no garbage.</summary>
    public static void AssertNoGarbage(this Stage stage)
    {
        stage.Play(2);
        Garbage.AssertNone(() => stage.Play(2));
    }
}
