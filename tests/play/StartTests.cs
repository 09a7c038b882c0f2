/*
 * Starts the real program on a virtual display and follows it by its pixels, its output and its
 * exit code. A test waits with Game.See until a check such as IsTitle or IsFight holds, clicks,
 * and waits for the next picture; at the end it stops the program or lets it stop by itself. The
 * checks look at fixed places of a display of 1280 x 720, so a change of the layout or the colours
 * has to be followed here.
 */
using System.Reflection.PortableExecutable;
using System.Text.Json.Nodes;

namespace Play.Tests;

/// <summary>The way from the icon into the first fight, as a player goes it.</summary>
public sealed class StartTests : IDisposable
{
    private const int Amber = 0xF2A93B;

    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("player-");
    private readonly VirtualDisplay _display = new(1280, 720);

    /// <summary>
    /// The game of a test is disposed when its method ends, so the program is gone before its
    /// display and its folder are.
    /// </summary>
    public void Dispose()
    {
        _display.Dispose();
        _data.Delete(recursive: true);
    }

    [Fact]
    public async Task One_click_leads_into_a_fight_where_the_water_flows_and_the_window_closes_when_asked()
    {
        using var game = new Game(_display, _data.FullName);
        await game.See("start button", IsTitle);
        game.Click(200, 266);
        await game.See("fight", IsFight);
        for (var look = 0; look < 10; look++)
        {
            Assert.False(IsLoading(_display.Read()), "The fight had been seen, and was covered again.");
            await Task.Delay(50, TestContext.Current.CancellationToken);
        }
        // The pictures are compared from one look to the next, not with the first. The land has to
        // stand still in the same look, otherwise a moving view would pass for flowing water.
        var before = _display.Read();
        await game.See("water that flows past still land", screen =>
        {
            var (water, land) = (CountChanges(before, screen, 0, 560, 80, 80), CountChanges(before, screen, 0, 0, 300, 80));
            before = screen;
            return water > 10 && land == 0;
        });
        Assert.Equal(0, await game.End());
        Assert.DoesNotContain("Exception", game.Said);
    }

    /// <summary>Compiling all of it anew would take a quarter of the start.</summary>
    [Fact]
    public void What_the_player_starts_has_been_compiled_before()
    {
        var client = Path.GetDirectoryName(Game.Client)!;
        string[] programs = [Path.Combine(client, "Engine.dll"), Path.Combine(client, "Framework.dll"),
            .. Directory.GetFiles(Path.Combine(client, "content"), "*.assembly")];
        // Two libraries and one file from content. Without this count, a folder with no *.assembly
        // in it would pass unnoticed.
        Assert.Equal(3, programs.Length);
        Assert.All(programs, program =>
        {
            using var image = new PEReader(File.OpenRead(program));
            // This directory is empty in an assembly that holds only IL; ReadyToRun code fills it.
            Assert.NotEqual(0, image.PEHeaders.CorHeader!.ManagedNativeHeaderDirectory.Size);
        });
    }

    [Fact]
    public async Task A_refused_login_says_so_and_can_be_tried_again()
    {
        using var game = new Game(_display, _data.FullName, ("CITY_LoginRefusal", "no network"));
        await game.See("start button", IsTitle);
        // The second round shows that the button still works after a refusal.
        for (var attempt = 0; attempt < 2; attempt++)
        {
            game.Click(200, 266);
            await game.See("notice", screen => IsTitle(screen) && HasNotice(screen));
            await game.See("title without the notice", screen => IsTitle(screen) && !HasNotice(screen));
        }
    }

    [Fact]
    public async Task A_missing_screen_is_told_in_the_window()
    {
        // The build itself must stay whole for the other tests. The copy lies in the data folder
        // and is deleted with it.
        var copy = _data.CreateSubdirectory("copy").FullName;
        var whole = Path.GetDirectoryName(Game.Client)!;
        foreach (var file in Directory.GetFiles(whole, "*", SearchOption.AllDirectories))
        {
            var target = Path.Combine(copy, Path.GetRelativePath(whole, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(file, target);
        }
        var content = Path.Combine(copy, "content");
        var entries = JsonNode.Parse(File.ReadAllText(Path.Combine(content, "catalog.json")))!["Entries"]!.AsArray();
        // The catalog knows which file holds the screen. Its entry stays, so the program still
        // expects the file.
        File.Delete(Path.Combine(content, (string)entries.Single(entry => (string?)entry!["Address"] == "TowerStartPanel")!["File"]!));

        using var game = new Game(Path.Combine(copy, "Client"), _display, _data.FullName);
        await game.See("message", HasMessage);
        Assert.Equal(0, await game.End());
    }

    [Theory]
    [InlineData("DISPLAY", "", "No window can be opened")]
    // The driver for machines without a graphics card, made to say that it knows less; and none at all.
    [InlineData("MESA_GL_VERSION_OVERRIDE", "3.3", "The graphics driver lacks OpenGL 4.3")]
    [InlineData("GALLIUM_DRIVER", "none", "The graphics driver lacks OpenGL 4.3")]
    public async Task One_sentence_says_what_the_machine_lacks(string variable, string value, string sentence)
    {
        using var game = new Game(_display, _data.FullName, (variable, value));
        // No signal is sent: the program has to give up by itself. WaitForEnd also waits for the
        // rest of the output, so Said is complete below.
        Assert.Equal(1, await game.WaitForEnd());
        // The driver's loader has its own say.
        Assert.StartsWith(sentence,
            Assert.Single(game.Said.Trim().Split('\n'), line => !line.StartsWith("libGL") && !line.StartsWith("glx")));
    }

    [Fact]
    public async Task The_window_says_that_there_is_no_place_for_the_data()
    {
        // This is no folder, so nothing can be created below it.
        using var game = new Game(_display, "/dev/null");
        await SeeWhy(game, "游戏数据无法保存，请检查磁盘空间和写入权限。");
    }

    [Fact]
    public async Task The_window_says_that_there_is_no_chinese_font()
    {
        var fonts = Path.Combine(_data.FullName, "fonts.conf");
        // A configuration that names no folders leaves fontconfig without any fonts.
        File.WriteAllText(fonts, "<fontconfig/>");
        using var game = new Game(_display, _data.FullName, ("FONTCONFIG_FILE", fonts));
        await SeeWhy(game, "缺少中文字体，请安装 Noto Sans CJK SC（fonts-noto-cjk）。");
    }

    /// <summary>The right end of the button lies there only if nothing is cut off.</summary>
    [Fact]
    public async Task On_a_small_display_the_whole_window_is_seen()
    {
        using var display = new VirtualDisplay(1024, 576);
        using var game = new Game(display, _data.FullName);
        // The display is 0.8 times as large as the usual one, so this is the point (330, 245)
        // there, at the height where IsTitle looks.
        await game.See("whole start button", screen => IsNear(screen[196, 264], Amber));
    }

    [Fact]
    public async Task A_second_start_leaves_the_players_data_to_the_first()
    {
        using var first = new Game(_display, _data.FullName);
        // The first has to be up before the second starts, or it wouldn't be certain which of them
        // gets the data.
        await first.See("start button", IsTitle);
        using var second = new Game(_display, _data.FullName);
        await SeeWhy(second, "游戏已经在运行。");
        Assert.Equal(0, await first.End());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task What_has_just_changed_is_kept_when_the_terminal_is_closed_or_the_display_vanishes(bool vanishes)
    {
        using var game = new Game(_display, _data.FullName);
        await game.See("start button", IsTitle);
        game.Click(200, 266);
        // The picture is ignored here: the line in the output is the earliest sign, and the end
        // follows at once.
        await game.See("login", _ => game.Said.Contains("RunWithScene Combat"));
        if (vanishes)
            _display.Vanish();
        // A lost display ends the program by itself, with 1. A hang-up is an orderly end, with 0.
        Assert.Equal(vanishes ? 1 : 0, vanishes ? await game.WaitForEnd() : await game.End(Game.HangUp));
        Assert.Contains("_UIDTime",
            File.ReadAllText(Directory.GetFiles(_data.FullName, "preferences.json", SearchOption.AllDirectories).Single()));
    }

    [Fact]
    public async Task The_window_says_so_as_long_as_nothing_can_be_saved()
    {
        using var game = new Game(_display, _data.FullName);
        await game.See("start button", IsTitle);
        // A folder with this name keeps the program from writing a file there. Single needs the
        // program's own folder to exist, which is why the title is awaited first.
        var obstacle = Directory.CreateDirectory(Path.Combine(_data.GetDirectories().Single().FullName, "preferences.json.new"));
        game.Click(200, 266);
        await game.See("notice below the game", IsTroubled);
        obstacle.Delete();
        await game.See("game without a notice", screen => !IsTroubled(screen));
    }

    /// <summary>Below the word mark, which stands in the middle.</summary>
    private static bool HasMessage(int[,] screen) => Count(screen, 480, 500, 320, 26, pixel => IsNear(pixel, 0xF4F1E8, 20)) > 100;

    /// <summary>
    /// For starts that fail: the reason stays in the window until the program is told to end, and
    /// the exit code is 1 even then. The output is read after the end, when it is complete.
    /// </summary>
    private static async Task SeeWhy(Game game, string sentence)
    {
        await game.See("message", HasMessage);
        Assert.Equal(1, await game.End());
        Assert.Contains(sentence, game.Said);
    }

    /// <summary>The reddish line along the lower edge.</summary>
    private static bool IsTroubled(int[,] screen) => Count(screen, 0, 700, 100, 20, pixel => pixel == 0x7A2E22) == 2000;

    /// <summary>The amber button stands on its place.</summary>
    private static bool IsTitle(int[,] screen) => IsNear(screen[245, 90], Amber);

    /// <summary>Whether a notice is shown: its text is light, and stands below the word mark, where the title has only sky.</summary>
    private static bool HasNotice(int[,] screen) => Count(screen, 560, 200, 120, 50, pixel => IsNear(pixel, 0xF4F1E8)) > 50;

    /// <summary>The full bar.</summary>
    private static bool IsLoading(int[,] screen) => Count(screen, 300, 646, 680, 1, pixel => IsNear(pixel, 0x4FC3E8, 20)) > 600;

    /// <summary>By the lamps of the bastion, which are darker while people talk.</summary>
    private static bool IsFight(int[,] screen) =>
        Count(screen, 850, 300, 280, 260, pixel => IsNear(pixel, 0xFEEB4E, 12) || IsNear(pixel, 0x898435, 12)) > 500;

    /// <summary>
    /// Right and lower edges are excluded, and rows come first in the array. The area must lie on
    /// the screen: IsTroubled reads rows 700 to 719, which a display of 576 rows doesn't have.
    /// There, 2000 means all of 100 x 20 pixels.
    /// </summary>
    private static int Count(int[,] screen, int left, int top, int width, int height, Func<int, bool> fits)
    {
        var count = 0;
        for (var y = top; y < top + height; y++)
        {
            for (var x = left; x < left + width; x++)
                count += fits(screen[y, x]) ? 1 : 0;
        }
        return count;
    }

    /// <summary>
    /// Any difference counts, however small; both pictures must be of the same display.
    /// </summary>
    private static int CountChanges(int[,] before, int[,] now, int left, int top, int width, int height)
    {
        var count = 0;
        for (var y = top; y < top + height; y++)
        {
            for (var x = left; x < left + width; x++)
                count += now[y, x] == before[y, x] ? 0 : 1;
        }
        return count;
    }

    /// <summary>
    /// Red, green and blue are compared one by one, and each may be off by reach: for 0xF2A93B a
    /// red of 0xF8 still fits, 0xF9 doesn't. Red isn't masked, so the bits above it must be zero in
    /// both.
    /// </summary>
    private static bool IsNear(int pixel, int colour, int reach = 6) =>
        Math.Abs((pixel >> 16) - (colour >> 16)) <= reach
        && Math.Abs((pixel >> 8 & 0xFF) - (colour >> 8 & 0xFF)) <= reach
        && Math.Abs((pixel & 0xFF) - (colour & 0xFF)) <= reach;
}
