using System.Diagnostics;
using System.Reflection;
using BenchmarkDotNet.Attributes;
using Engine.Drawing;
using Engine.Objects;

namespace Benchmarks;

/// <summary>The most that a benchmark may take: so long, or as many times as long as the baseline of its class.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class BoundAttribute(string what) : Attribute
{
    public string What { get; } = what;

    /// <summary>On a machine for which the <see cref="Yardstick"/> takes its usual time: the bound grows and shrinks with that.</summary>
    public double Nanoseconds { get; init; }

    public double TimesBaseline { get; init; }
}

/// <summary>
/// Measures all benchmarks, a few seconds each class, and prints a line for each. What is compared runs by turns, and the shortest of many
/// short runs counts: so other work on the machine hardly shows.
/// </summary>
internal static class BoundTable
{
    /// <summary>For what belongs to the table: what the game says meanwhile is left out, but for its errors.</summary>
    public static readonly TextWriter Output = Console.Out;

    private static readonly TimeSpan ForEachClass = TimeSpan.FromSeconds(3);

    private static readonly Type[] Classes =
        [.. typeof(BoundTable).Assembly.GetTypes().Where(type => Array.Exists(type.GetMethods(), IsBenchmark)).OrderBy(type => type.Name)];

    /// <summary>Measures, and says whether everything works and keeps its bound.</summary>
    /// <param name="name">Only classes whose names begin so.</param>
    /// <param name="isTrial">Whether each benchmark runs but once, which shows no more than that it works.</param>
    public static bool Print(string name, bool isTrial)
    {
        var chosen = Array.FindAll(Classes, type => type.Name.StartsWith(name, StringComparison.Ordinal));
        if (chosen.Length == 0)
        {
            Console.Error.WriteLine($"There is no benchmark {name}, but Play, {string.Join(", ", Classes.Select(type => type.Name))}.");
            return false;
        }
        Console.SetOut(TextWriter.Null);
        if (!isTrial)
            Output.WriteLine($"{"",-64}{"measured",12}{"bound",12}");
        var isGood = true;
        foreach (var type in chosen)
        {
            var parameter = Array.Find(type.GetProperties(), property => property.IsDefined(typeof(ParamsAttribute)));
            foreach (var value in parameter?.GetCustomAttribute<ParamsAttribute>()!.Values ?? [null])
            {
                var suffix = parameter == null ? "" : $", {value} {parameter.Name.ToLowerInvariant()}";
                object? benchmarks = null;
                try
                {
                    benchmarks = Activator.CreateInstance(type)!;
                    parameter?.SetValue(benchmarks, value);
                    Call<GlobalSetupAttribute>(benchmarks);
                    var runs = Array.ConvertAll(Array.FindAll(type.GetMethods(), IsBenchmark), method => Run.Of(method, benchmarks));
                    isGood &= isTrial ? Try(runs) : Measure(runs, suffix);
                    Call<GlobalCleanupAttribute>(benchmarks);
                }
                catch (Exception exception)
                {
                    isGood = false;
                    Output.WriteLine($"{type.Name + suffix,-64}{"FAILED",12}  {exception.GetBaseException()}");
                }
                Leave();
            }
        }
        return isGood;
    }

    /// <summary>Removes what a class has left in the scene: it would slow down the frames of all that follow.</summary>
    private static void Leave()
    {
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
        Pipeline.Stop();
    }

    private static bool Try(Run[] runs)
    {
        Array.ForEach(runs, run => run.Repeat());
        return true;
    }

    private static bool Measure(Run[] runs, string suffix)
    {
        var yardstick = new Run(new Yardstick().Measure, new(), null);
        for (var start = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(start) < ForEachClass;)
        {
            yardstick.Repeat();
            Array.ForEach(runs, run => run.Repeat());
        }
        var isGood = true;
        foreach (var run in runs)
        {
            if (run.Bound is not { } bound)
                continue;
            var isRatio = bound.TimesBaseline > 0;
            var measured = isRatio ? run.Nanoseconds / Array.Find(runs, other => other.IsBaseline)!.Nanoseconds : run.Nanoseconds;
            var most = isRatio ? bound.TimesBaseline : bound.Nanoseconds * yardstick.Nanoseconds / Yardstick.Usual;
            var verdict = measured > most ? "  TOO LONG" : "";
            isGood &= verdict.Length == 0;
            Output.WriteLine($"{bound.What + suffix,-64}{Format(measured, isRatio),12}{Format(most, isRatio),12}{verdict}");
        }
        return isGood;
    }

    private static string Format(double value, bool isRatio) =>
        isRatio ? $"{value:0.00} x  " : value < 1_000 ? $"{value:0.0} ns" : $"{value / 1_000:0.0} µs";

    private static bool IsBenchmark(MethodInfo method) => method.IsDefined(typeof(BenchmarkAttribute));

    private static void Call<T>(object benchmarks) where T : Attribute =>
        Array.Find(benchmarks.GetType().GetMethods(), method => method.IsDefined(typeof(T)))?.Invoke(benchmarks, null);

    private sealed class Run(Action action, BenchmarkAttribute benchmark, BoundAttribute? bound)
    {
        private static readonly TimeSpan Shortest = TimeSpan.FromMicroseconds(50);

        private int _calls = 1;

        /// <summary>What others are compared with needs no bound itself.</summary>
        public bool IsBaseline => benchmark.Baseline;

        public BoundAttribute? Bound => bound;

        public double Nanoseconds { get; private set; } = double.MaxValue;

        public static Run Of(MethodInfo method, object benchmarks)
        {
            var run = new Run(method.CreateDelegate<Action>(benchmarks),
                method.GetCustomAttribute<BenchmarkAttribute>()!, method.GetCustomAttribute<BoundAttribute>());
            return run.Bound != null || run.IsBaseline ? run : throw new InvalidOperationException($"{method.Name} has no bound.");
        }

        public void Repeat()
        {
            var start = Stopwatch.GetTimestamp();
            for (var i = 0; i < _calls; i++)
                action();
            var elapsed = Stopwatch.GetElapsedTime(start);
            // Times come in steps of 100 ns: a few quick calls would seem to take none.
            if (elapsed < Shortest)
                _calls *= 2;
            else
                Nanoseconds = Math.Min(Nanoseconds, elapsed.TotalNanoseconds / _calls / benchmark.OperationsPerInvoke);
        }
    }
}
