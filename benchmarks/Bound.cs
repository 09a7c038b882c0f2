using System.Diagnostics;
using System.Reflection;
using BenchmarkDotNet.Attributes;

namespace Benchmarks;

/// <summary>The most that a benchmark may take: so long, or as many times as long as the baseline of its class.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class BoundAttribute(string what) : Attribute
{
    public string What { get; } = what;
    public double Nanoseconds { get; init; }
    public double TimesBaseline { get; init; }
}

/// <summary>
/// Measures everything that has a bound, a few seconds each, and prints a line for it. What is compared runs by turns, and the
/// shortest of many short runs counts: so other work on the machine hardly shows.
/// </summary>
internal static class BoundTable
{
    private static readonly TimeSpan ForEachClass = TimeSpan.FromSeconds(3);
    private static readonly TimeSpan ForEachRun = TimeSpan.FromMicroseconds(50);

    /// <param name="name">Only of classes whose names begin so.</param>
    public static void Print(string name)
    {
        Console.WriteLine($"{"",-64}{"measured",12}{"bound",12}");
        foreach (var type in typeof(BoundTable).Assembly.GetTypes())
        {
            if (!type.Name.StartsWith(name, StringComparison.Ordinal))
                continue;
            var methods = type.GetMethods().Where(method => method.IsDefined(typeof(BoundAttribute)) || IsBaseline(method)).ToArray();
            if (!methods.Any(method => method.IsDefined(typeof(BoundAttribute))))
                continue;
            var parameter = type.GetProperties().FirstOrDefault(property => property.IsDefined(typeof(ParamsAttribute)));
            foreach (var value in parameter?.GetCustomAttribute<ParamsAttribute>()!.Values ?? [null])
            {
                var benchmarks = Activator.CreateInstance(type)!;
                parameter?.SetValue(benchmarks, value);
                Call<GlobalSetupAttribute>(benchmarks);
                var runs = methods.Select(method => new Run(method, benchmarks)).ToArray();
                Measure(runs);
                Print(runs, parameter == null ? "" : $", {value} {parameter.Name.ToLowerInvariant()}");
                Call<GlobalCleanupAttribute>(benchmarks);
            }
        }
    }

    private static void Measure(Run[] runs)
    {
        for (var start = Stopwatch.GetTimestamp(); Stopwatch.GetElapsedTime(start) < ForEachClass;)
        {
            foreach (var run in runs)
                run.Repeat();
        }
    }

    private static void Print(Run[] runs, string suffix)
    {
        foreach (var run in runs)
        {
            if (run.Bound is not { } bound)
                continue;
            var isRatio = bound.TimesBaseline > 0;
            var measured = isRatio ? run.Nanoseconds / runs.Single(other => IsBaseline(other.Method)).Nanoseconds : run.Nanoseconds;
            var most = isRatio ? bound.TimesBaseline : bound.Nanoseconds;
            var verdict = measured > most ? "  TOO LONG" : "";
            Console.WriteLine($"{bound.What + suffix,-64}{Format(measured, isRatio),12}{Format(most, isRatio),12}{verdict}");
        }
    }

    private static string Format(double value, bool isRatio) =>
        isRatio ? $"{value:0.00} x  " : value < 1_000 ? $"{value:0.0} ns" : $"{value / 1_000:0.0} µs";

    private static bool IsBaseline(MethodInfo method) => method.GetCustomAttribute<BenchmarkAttribute>() is { Baseline: true };

    private static void Call<T>(object benchmarks) where T : Attribute =>
        benchmarks.GetType().GetMethods().FirstOrDefault(method => method.IsDefined(typeof(T)))?.Invoke(benchmarks, null);

    private sealed class Run(MethodInfo method, object benchmarks)
    {
        private readonly Action _action = method.CreateDelegate<Action>(benchmarks);
        private readonly int _operations = method.GetCustomAttribute<BenchmarkAttribute>()!.OperationsPerInvoke;
        private int _calls = 1;

        public MethodInfo Method => method;

        public BoundAttribute? Bound { get; } = method.GetCustomAttribute<BoundAttribute>();

        public double Nanoseconds { get; private set; } = double.MaxValue;

        public void Repeat()
        {
            var start = Stopwatch.GetTimestamp();
            for (var i = 0; i < _calls; i++)
                _action();
            var elapsed = Stopwatch.GetElapsedTime(start);
            Nanoseconds = Math.Min(Nanoseconds, elapsed.TotalNanoseconds / _calls / _operations);
            if (elapsed < ForEachRun)
                _calls *= 2;
        }
    }
}
