namespace Play.Tests;

/// <summary>The first level, won with the mouse.</summary>
public sealed class FirstLevelTests : IDisposable
{
    /// <summary>The first star of the result, and how far around its middle it reaches.</summary>
    private const int StarColour = 0xF0B54A, StarX = 549, StarY = 220, StarSize = 6;

    /// <summary>The platforms of the console.</summary>
    private static readonly (int X, int Y)[] Slots = [(200, 610), (308, 610), (413, 610)];

    /// <summary>
    /// Open ground beside the way, where towers stand, and at last a place on it, for heroes. There aren't as many as slots, so that in
    /// the end each card comes to each.
    /// </summary>
    private static readonly (int X, int Y)[] Places = [(690, 540), (820, 560), (740, 400), (594, 385)];

    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("player-");
    private readonly VirtualDisplay _display = new(1280, 720);

    public void Dispose()
    {
        _display.Dispose();
        _data.Delete(recursive: true);
    }

    [Fact]
    public async Task Cards_that_are_dragged_onto_the_map_win_it()
    {
        using var game = new Game(_display, _data.FullName, "1-1", speed: 4);
        var drags = 0;
        await game.See("victory", screen =>
        {
            if (IsVictory(screen))
                return true;
            _display.Drag(Slots[drags % Slots.Length], Places[drags % Places.Length]);
            drags++;
            return false;
        });
        Assert.Equal(0, await game.End());
        Assert.DoesNotContain("Exception", game.Said);
    }

    private static bool IsVictory(int[,] screen)
    {
        for (var y = StarY - StarSize; y < StarY + StarSize; y++)
        {
            for (var x = StarX - StarSize; x < StarX + StarSize; x++)
            {
                if (screen[y, x] != StarColour)
                    return false;
            }
        }
        return true;
    }
}
