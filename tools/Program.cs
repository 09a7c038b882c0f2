using Engine.Content;
using Framework.Base;
using Tools;

// Checks and packs the content: Tools SOURCE TARGET [--complete]. With --complete, new assets get what they lack: a GUID, a number.
if (args.Length < 2)
{
    Console.Error.WriteLine("Tools SOURCE TARGET [--complete]");
    return 2;
}
TypeTable.Register(typeof(ConfigAsset).Assembly);
var content = new ContentFolder(args[0], complete: args.Contains("--complete"));
var packer = new Packer(content, args[1]);
packer.Pack();
foreach (var problem in content.Problems)
    Console.Error.WriteLine(problem);
return content.Problems.Count == 0 ? 0 : 1;
