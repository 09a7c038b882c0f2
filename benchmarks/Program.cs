using System.Diagnostics;
using System.Globalization;
using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Jobs;
using BenchmarkDotNet.Running;
using BenchmarkDotNet.Toolchains.InProcess.Emit;
using Benchmarks;
using Benchmarks.Play;
using Framework.Base;

Log.InitLogger(new EngineLogger());
return args switch
{
    // ./test has just built and packed everything.
    ["--once"] => BoundTable.Print("", isTrial: true),
    _ when !Prepare() => false,
    ["Play"] => PlayBenchmark.Run(),
    ["Play", "--generics"] => PlayBenchmark.Run(notesGenerics: true),
    ["Play", var minutes] when double.TryParse(minutes, CultureInfo.InvariantCulture, out var least) => PlayBenchmark.Run(least),
    ["--filter", ..] => Study(args),
    _ => BoundTable.Print(string.Join(' ', args), isTrial: false),
} ? 0 : 1;

// Builds and packs the game as its source is now.
static bool Prepare()
{
    var root = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));
    using var play = Process.Start(Path.Combine(root, "play"), "--check");
    play.WaitForExit();
    return play.ExitCode == 0;
}

// Measures some benchmarks at length, with their garbage and how much they vary.
static bool Study(string[] args)
{
    var config = DefaultConfig.Instance.WithArtifactsPath("artifacts/benchmarks")
        .AddJob(Job.Default.WithToolchain(InProcessEmitToolchain.Instance));
    var studies = BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args, config).ToList();
    return studies.Count > 0 && studies.TrueForAll(study => study.Reports.All(report => report.Success));
}
