/*
 * Checks that log calls reach the engine's console log with the right text and level, and that
 * drawn ids are unique. The log test listens to the static ConsoleLog.Written and must unsubscribe
 * even when it fails.
 */
using Engine.Machine;
using Framework.Base;
using Framework.Ui;

namespace Framework.Tests.Base;

public class LogTests
{
    [Fact]
    public void Every_report_reaches_the_engines_log_at_its_level()
    {
        var entries = new List<(LogLevel, string)>();
        Action<LogLevel, string> listen = (level, text) => entries.Add((level, text));
        ConsoleLog.Written += listen;
        try
        {
            Log.InitLogger(new EngineLogger());
            // A null logger does not replace the one set before, since the entries below still
            // arrive.
            Log.InitLogger(null);
            Log.Debug("{0} and {1}", 1, "two");
            // Without arguments the text is not treated as a format, so the lone brace does no
            // harm.
            Log.Info("a {brace");
            Log.Warn("{0}", 3);
            Log.Error("four");
            Log.Assert(false, "never");
            Log.Fatal("Recycle Error CannotFindRole By Res {0}", "x");
        }
        finally
        {
            ConsoleLog.Written -= listen;
        }
        Assert.Equal([
            (LogLevel.Message, "1 and two"),
            (LogLevel.Message, "a {brace"),
            (LogLevel.Warning, "3"),
            (LogLevel.Error, "four"),
            (LogLevel.Exception, "System.Exception: Recycle Error CannotFindRole By Res x"),
        ], entries);
    }

    [Fact]
    public void Ids_are_drawn_once_by_any_copy_on_any_thread()
    {
        var getter = new UniqueIdentityGetter(10000);
        var copy = getter;
        // Ids rise by 32 from the start value, and the copy draws from the same counter.
        Assert.Equal([10032, 10064, 10096], new[] { getter.Get(), copy.Get(), getter.Get() });

        var ids = new int[4000];
        Parallel.For(0, ids.Length, i => ids[i] = copy.Get());
        Assert.Equal(ids.Length, ids.Distinct().Count());
        getter.Dispose();
        // A second Dispose must be harmless.
        getter.Dispose();
    }

    [Fact]
    public void The_applications_ids_begin_anew_with_it()
    {
        for (var run = 0; run < 2; run++)
        {
            InstanceIDHelper.Create();
            Assert.Equal(10032, InstanceIDHelper.Get);
            Assert.Equal(10064, InstanceIDHelper.Get);
            // Without this the second run could not begin at 10032 again.
            InstanceIDHelper.Dispose();
        }
    }
}
