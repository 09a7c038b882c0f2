using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Running;
using Benchmarks;

var config = DefaultConfig.Instance.AddColumn(new BoundColumn()).WithArtifactsPath("artifacts/benchmarks");
BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(args, config);
