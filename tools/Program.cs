/*
 * Packs the content folder for the command line, then refreshes the list of types for authors, and
 * ends with 0 when all went well, 1 when there are problems and 2 when arguments are missing.
 */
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
// What the checks make worlds say is among the problems.
var (console, log) = (Console.Error, new StringWriter());
Console.SetError(TextWriter.Synchronized(log));
var problems = Packer.Pack(args[0], args[1], args[2], complete: args.Contains("--complete"));
// Put back before the problems are printed, which would otherwise end up in the log.
Console.SetError(console);
if (problems.Count == 0)
    Console.Error.Write(log);
// What content may name, for its authors.
var list = Path.Combine(AppContext.BaseDirectory, "../../../types.md");
if (File.GetLastWriteTimeUtc(list) < TypeList.Sources.Max(File.GetLastWriteTimeUtc))
    File.WriteAllLines(list, TypeList.Write());
foreach (var problem in problems)
    Console.Error.WriteLine(problem);
return problems.Count == 0 ? 0 : 1;
