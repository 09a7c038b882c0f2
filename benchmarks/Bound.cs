using BenchmarkDotNet.Columns;
using BenchmarkDotNet.Reports;
using BenchmarkDotNet.Running;

namespace Benchmarks;

/// <summary>The most that an operation may take: nanoseconds, or as many times as long as the baseline that runs beside it.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class BoundAttribute : Attribute
{
    public double Nanoseconds { get; init; }
    public double TimesBaseline { get; init; }
}

/// <summary>Shows every figure against its bound.</summary>
public sealed class BoundColumn : IColumn
{
    public string Id => nameof(BoundColumn);
    public string ColumnName => "Bound";
    public string Legend => "What was measured, out of the most that it may be";
    public bool AlwaysShow => false;
    public ColumnCategory Category => ColumnCategory.Custom;
    public int PriorityInCategory => 0;
    public bool IsNumeric => false;
    public UnitType UnitType => UnitType.Dimensionless;

    public bool IsAvailable(Summary summary) => summary.BenchmarksCases.Any(benchmark => Find(benchmark) != null);

    public bool IsDefault(Summary summary, BenchmarkCase benchmarkCase) => Find(benchmarkCase) == null;

    public string GetValue(Summary summary, BenchmarkCase benchmarkCase)
    {
        if (Find(benchmarkCase) is not { } bound || Mean(summary, benchmarkCase) is not { } mean)
            return "-";
        if (bound.Nanoseconds > 0)
            return Compare(mean, bound.Nanoseconds, " ns");
        var baseline = summary.BenchmarksCases.Single(other => other.Descriptor.Baseline && other.Parameters.DisplayInfo == benchmarkCase.Parameters.DisplayInfo);
        return Mean(summary, baseline) is { } whole ? Compare(mean / whole, bound.TimesBaseline, " x baseline") : "-";
    }

    public string GetValue(Summary summary, BenchmarkCase benchmarkCase, SummaryStyle style) => GetValue(summary, benchmarkCase);

    private static string Compare(double measured, double bound, string unit) =>
        FormattableString.Invariant($"{measured:0.##} of {bound}{unit}: {(measured <= bound ? "kept" : "BROKEN")}");

    private static BoundAttribute? Find(BenchmarkCase benchmark) =>
        (BoundAttribute?)Attribute.GetCustomAttribute(benchmark.Descriptor.WorkloadMethod, typeof(BoundAttribute));

    private static double? Mean(Summary summary, BenchmarkCase benchmark) => summary[benchmark]?.ResultStatistics?.Mean;
}
