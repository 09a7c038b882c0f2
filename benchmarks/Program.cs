using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Running;
using Benchmarks;

if (args.Length == 0)
    BoundTable.Print();
else
    BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args, DefaultConfig.Instance.WithArtifactsPath("artifacts/benchmarks"));
