/*
 * Checks that Preferences brings back what was saved and loses no state to damaged files, failed
 * writes or a killed program. Most tests write with one instance and read with a new one on the
 * same path, since only that shows what reached the disk. Save writes at once, while SaveWhenDue
 * waits for its time and writes in the background. Each test has a temporary folder of its own,
 * which Dispose deletes with everything set aside in it.
 */
using System.Diagnostics;
using System.Text;
using Engine.Machine;
using Engine.Window;
using Tests.Shared;

namespace Engine.Tests.Machine;

public sealed class PreferencesTests : IDisposable
{
    /// <summary>
    /// Hands the path to the writer programs, which run this same test program and can't be given
    /// it as a test argument.
    /// </summary>
    private const string FileVariable = "CITY_TEST_PREFERENCES";

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("preferences");

    private string FilePath => Path.Combine(_folder.FullName, "preferences.json");

    public void Dispose() => _folder.Delete(recursive: true);

    [Fact]
    public void The_next_start_finds_what_was_saved()
    {
        var first = new Preferences(FilePath);
        first.SetString("_name", "钢石 \"之\" 城\n");
        first.SetInt("level", int.MinValue);
        first.SetString("missing", null);
        first.SetInt("gone", 1);
        first.DeleteKey("gone");
        first.Save();
        // Some editors begin a text with a byte order mark.
        File.WriteAllText(FilePath, File.ReadAllText(FilePath), Encoding.UTF8);

        var second = new Preferences(FilePath);
        Assert.Equal("钢石 \"之\" 城\n", second.GetString("_name"));
        Assert.Equal(int.MinValue, second.GetInt("level"));
        // A string set to null is kept as an empty one, so the key exists and the default isn't
        // used.
        Assert.Equal("", second.GetString("missing", "default"));
        Assert.False(second.HasKey("gone"));
        // A value of the other type counts as missing and gives the default.
        Assert.Equal(7, second.GetInt("_name", 7));
    }

    [Theory]
    [InlineData("{\"level\": 3")]
    [InlineData("{\"level\": 3.5}")]
    [InlineData("{\"name\": \"\\ud800\"}")]
    [InlineData("[]")]
    [InlineData("")]
    public void An_unreadable_file_is_set_aside_and_never_overwritten(string content)
    {
        File.WriteAllText(FilePath, content);
        // Takes the first name, so the damaged file must move on to the next free one. A folder
        // counts as taken too.
        Directory.CreateDirectory(FilePath + ".damaged-1");
        var preferences = new Preferences(FilePath);
        preferences.SetInt("level", 1);
        preferences.Save();

        Assert.Equal(1, new Preferences(FilePath).GetInt("level"));
        Assert.Equal(content, File.ReadAllText(FilePath + ".damaged-2"));
    }

    [Fact]
    public void A_file_that_the_disk_does_not_give_stays_and_nothing_begins_without_it()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "only Linux has a file whose first byte can't be read");
        // This file can be opened, but reading its first byte fails, which stands for a disk error
        // and not for damaged content.
        File.CreateSymbolicLink(FilePath, "/proc/self/mem");
        Assert.Throws<PlatformException>(() => new Preferences(FilePath));
        // The link is still in place: a file that couldn't be read is not set aside, as its
        // content may be fine.
        Assert.Equal("/proc/self/mem", new FileInfo(FilePath).LinkTarget);
    }

    [Fact]
    public void The_state_before_takes_the_place_of_a_damaged_file_and_the_player_is_told()
    {
        using var clock = new FastClock();
        var preferences = new Preferences(FilePath);
        foreach (var level in (int[])[1, 2, 3])
        {
            preferences.SetInt("level", level);
            preferences.SetInt($"award {level}", 1);
            preferences.Save();
        }
        Assert.Equal("", preferences.Trouble);
        var bytes = File.ReadAllBytes(FilePath);
        // The byte 0xFF occurs nowhere in UTF-8, so the file with level 3 can't be read as text
        // any more.
        bytes[^3] = 0xFF;
        File.WriteAllBytes(FilePath, bytes);

        var restored = new Preferences(FilePath);
        // Level 2 with its award is the state saved just before the damaged one, restored as a
        // whole and not mixed with level 3.
        Assert.Equal(2, restored.GetInt("level"));
        Assert.True(restored.HasKey("award 2"));
        Assert.False(restored.HasKey("award 3"));
        Assert.Contains("已恢复", restored.Trouble);
        // The message goes away by itself after a while.
        SpinWait.SpinUntil(() => restored.Trouble == "");
        // After this save the file is whole again, so the next start finds level 2 and has nothing
        // to tell.
        restored.Save();
        Assert.Equal(2, new Preferences(FilePath).GetInt("level"));
        Assert.Equal("", new Preferences(FilePath).Trouble);
    }

    [Fact]
    public void What_could_not_be_written_is_written_with_the_next_batch()
    {
        var preferences = new Preferences(Path.Combine(_folder.FullName, "later", "preferences.json"));
        preferences.SetInt("level", 1);
        // The folder doesn't exist yet. The save fails without an exception, and the change must
        // stay pending.
        preferences.Save();
        var folder = _folder.CreateSubdirectory("later");
        // Nothing was set since the failed save, so this writes only because the earlier change is
        // still waiting.
        preferences.Save();
        Assert.Equal(1, new Preferences(Path.Combine(folder.FullName, "preferences.json")).GetInt("level"));
    }

    [Fact]
    public void A_batch_is_written_beside_the_frames()
    {
        using var clock = new FastClock();
        var preferences = new Preferences(FilePath);
        for (var i = 0; i < 3_000; i++)
            preferences.SetString($"record {i}", new string('城', 100));
        SpinWait.SpinUntil(() => clock.Seconds > 10);
        // The records take about 900,000 bytes as UTF-8, so composing the text here would go far
        // over the limit. The lower bound shows that a batch was begun at all.
        Assert.InRange(Garbage.Of(preferences.SaveWhenDue), 1, 200_000);
        preferences.Save();
        Assert.Equal(new string('城', 100), new Preferences(FilePath).GetString("record 2999"));
    }

    [Fact]
    public void A_batch_waits_for_a_moment_that_is_whole_but_not_for_ever()
    {
        using var clock = new FastClock();
        var asked = 0;
        // Always answers that the moment is not whole, and counts how often it was asked.
        var preferences = new Preferences(FilePath) { Gather = () => asked++ < 0 };
        preferences.SetInt("level", 1);
        clock.Skip(1.5);
        preferences.SaveWhenDue();
        preferences.SaveWhenDue();
        // After 1.5 seconds the batch is due, so each call asks again, and each time the answer
        // holds it back.
        Assert.Equal(2, asked);
        Assert.False(File.Exists(FilePath));

        clock.Skip(2);
        // With 3.5 seconds skipped in all, the batch no longer waits for a yes. It is written in
        // the background, hence the waiting below.
        preferences.SaveWhenDue();
        Assert.True(SpinWait.SpinUntil(() => File.Exists(FilePath), Waiting.Patience));
    }

    /// <summary>Eight programs write two equal numbers as fast as they can and are killed at different moments.</summary>
    [Fact]
    public void A_killed_program_leaves_one_whole_state()
    {
        // The list starts all eight at once; without it each would start only when its turn comes.
        var writers = Enumerable.Range(0, 8).Select(number => StartWriter(FilePath + number)).ToList();
        for (var number = 0; number < writers.Count; number++)
        {
            var file = FilePath + number;
            Assert.True(SpinWait.SpinUntil(() => File.Exists(file), Waiting.Patience), "the writer never wrote");
            // Spreads the kills from 0 to 49 milliseconds after the file was seen, to hit
            // different steps of a save.
            Thread.Sleep(number * 7);
            writers[number].Kill();
            // Only after the exit is it certain that the file no longer changes.
            writers[number].WaitForExit();

            var left = new Preferences(file);
            Assert.True(left.GetInt("first") > 0);
            Assert.Equal(left.GetInt("first"), left.GetInt("second"));
            // Shows that the file itself was readable and didn't have to be set aside.
            Assert.False(File.Exists(file + ".damaged-1"));
        }
    }

    /// <summary>
    /// Never returns, so it is explicit and stays out of normal runs. StartWriter asks for it by
    /// name in a program of its own.
    /// </summary>
    [Fact(Explicit = true)]
    public void WriteUntilKilled()
    {
        var preferences = new Preferences(Environment.GetEnvironmentVariable(FileVariable)!);
        for (var number = 1; ; number++)
        {
            preferences.SetInt("first", number);
            // Stands between the two equal numbers and changes the file's length with each save,
            // so that a torn or mixed file would show.
            preferences.SetString("padding", new string('x', number % 5000));
            preferences.SetInt("second", number);
            preferences.Save();
        }
    }

    /// <summary>Starts a program to be killed. It can't clean up after itself, so it keeps all its files in this test's folder.</summary>
    private Process StartWriter(string file) => Process.Start(new ProcessStartInfo(Environment.ProcessPath!)
    {
        ArgumentList = { "-explicit", "only", "-method", $"*{nameof(WriteUntilKilled)}" },
        Environment = { [FileVariable] = file, ["TMPDIR"] = _folder.FullName },
        RedirectStandardOutput = true,
    })!;
}
