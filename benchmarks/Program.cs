using System.Globalization;
using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Running;
using Benchmarks;
using Benchmarks.Play;
using Framework.Base;

Log.InitLogger(new EngineLogger());
if (args is [])
    BoundTable.Print("");
else if (args is ["Play"])
    PlayBenchmark.Run();
else if (args is ["Play", var minutes] && double.TryParse(minutes, CultureInfo.InvariantCulture, out var least))
    PlayBenchmark.Run(least);
else if (args is ["Play", "--generics"])
    PlayBenchmark.Run(notesGenerics: true);
else if (args is [var name] && !name.StartsWith('-'))
    BoundTable.Print(name);
else
    BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args, DefaultConfig.Instance.WithArtifactsPath("artifacts/benchmarks"));
