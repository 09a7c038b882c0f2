using System.Reflection;
using Engine.Content;
using Framework.App;
using Tools;

// Checks and packs the content: Tools SOURCE TARGET RECORD [--complete]. RECORD lists the hashes of the assemblies that may run.
// With --complete, new assets get what they lack: a GUID, a number.
if (args.Length < 3)
{
    Console.Error.WriteLine("Tools SOURCE TARGET RECORD [--complete]");
    return 2;
}
FrameworkContent.Register();
TypeTable.Register(Assembly.Load("Game"));
var content = new ContentFolder(args[0], complete: args.Contains("--complete"));
var packer = new Packer(content, args[1], args[2]);
packer.Pack();
foreach (var problem in content.Problems)
    Console.Error.WriteLine(problem);
return content.Problems.Count == 0 ? 0 : 1;
