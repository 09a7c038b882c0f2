using Engine.Content;
using Framework.App;
using Framework.Base;
using Game.Start;
using Tools;

if (args.Length < 3)
{
    Console.Error.WriteLine("Tools SOURCE TARGET RECORD [--complete]");
    return 2;
}
ContentAssembly.Register(typeof(GameApp).Assembly);
ContentAssembly.Register(typeof(Init).Assembly);
Log.InitLogger(new EngineLogger());
var problems = Packer.Pack(args[0], args[1], args[2], complete: args.Contains("--complete"));
var list = Path.Combine(AppContext.BaseDirectory, "../../../types.md");
if (File.GetLastWriteTimeUtc(list) < TypeList.Sources.Max(File.GetLastWriteTimeUtc))
    File.WriteAllLines(list, TypeList.Write());
foreach (var problem in problems)
    Console.Error.WriteLine(problem);
return problems.Count == 0 ? 0 : 1;
