/*
 * Generates a row class, a model that reads rows from a stream and a wrapper for each .csv among
 * the additional files, and one TablesAppData that adds the wrappers. Initialize cuts a file down
 * to a Head: its path, its line of column names and its line of types. Write checks the columns
 * and builds the classes from a Head and the compilation, while WriteList needs just the table
 * names. A broken head is reported as a build error and gets no classes.
 */
using System.Collections.Immutable;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Text;

namespace Tools.Tables;

/// <summary>Writes the classes of tables from the first two lines of their sheets while the game is compiled.</summary>
[Generator(LanguageNames.CSharp)]
public sealed class TableClasses : IIncrementalGenerator
{
    private static readonly DiagnosticDescriptor BrokenTable =
        new("TABLE001", "A table can't be read", "{0}", "Tables", DiagnosticSeverity.Error, isEnabledByDefault: true);

    /// <summary>The types of columns: what rows hold, and how it is read.</summary>
    private static readonly Dictionary<string, (string Field, string Default, string Read)> Types = new()
    {
        ["int"] = ("int", "", "stream.ReadInt()"),
        ["float"] = ("float", "", "stream.ReadFloat()"),
        ["bool"] = ("bool", "", "stream.ReadBool()"),
        ["string"] = ("string", " = \"\"", "stream.ReadUTF8String()"),
        ["sprite"] = ("AssetReference<Sprite>", " = new()", "new(stream.ReadUTF8String())"),
        ["template"] = ("AssetReference<GameObject>", " = new()", "new(stream.ReadUTF8String())"),
        ["audio"] = ("AudioAssetReference", " = new()", "new(stream.ReadUTF8String())"),
        ["entity"] = ("ConfigAssetReference<ConfigAsset>", " = new()", "new(stream.ReadUTF8String())"),
    };

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        // Rows change often, and their classes don't depend on them.
        var heads = context.AdditionalTextsProvider.Where(file => file.Path.EndsWith(".csv", StringComparison.Ordinal))
            .Select((file, cancel) => new Head(file.Path, ReadLine(file.GetText(cancel)!, 0), ReadLine(file.GetText(cancel)!, 1)));
        // The compilation comes along so that Write can look up bases written by hand; when it
        // changes, Write runs again even for an equal Head.
        context.RegisterSourceOutput(heads.Combine(context.CompilationProvider), (output, pair) => Write(output, pair.Left, pair.Right));
        context.RegisterSourceOutput(heads.Select((head, _) => head.Table).Collect(), WriteList);
    }

    /// <summary>
    /// A missing line becomes empty text instead of an exception, and Write then reports a bad name
    /// or type. The trim removes a byte order mark, which would spoil the first name.
    /// </summary>
    private static string ReadLine(SourceText text, int line) =>
        line < text.Lines.Count ? text.Lines[line].ToString().TrimStart('\uFEFF') : "";

    private static void Write(SourceProductionContext output, Head head, Compilation compilation)
    {
        // Tables that are alike may share columns and more in a base that is written by hand.
        var rowBase = compilation.GetTypeByMetadataName($"Game.Data.{head.Table}EntityGen")?.BaseType;
        // The compilation doesn't contain what this generator adds, so the type is found only if a
        // partial part of it is written by hand. If that part names no base, BaseType is object,
        // which NameOf treats like null.
        var modelBase = compilation.GetTypeByMetadataName($"Game.Data.{head.Table}DBModelGen")?.BaseType;
        var names = head.Names.Split(',');
        var types = head.Types.Split(',');
        var (fields, reads) = (new StringBuilder(), new StringBuilder());
        for (var i = 0; i < names.Length; i++)
        {
            var name = names[i].Trim('"');
            var type = i < types.Length ? types[i].Trim('"') : "";
            var problem = !SyntaxFacts.IsValidIdentifier(name) ? $"1: '{name}' can't be the name of a column"
                : Types.ContainsKey(type) ? null
                : $"2: the column {name} has the type '{type}'; there are {string.Join(", ", Types.Keys)}";
            if (problem != null)
            {
                // The location is null, so the text itself carries the place, as in
                // content/Hero.csv:2: for a bad type.
                output.ReportDiagnostic(Diagnostic.Create(BrokenTable, null, $"{head.Source}:{problem}"));
                return;
            }
            var (field, empty, read) = Types[type];
            // Without a base the left side is null, which differs from false, so the field is
            // written. A column that the base itself declares gets no field; members further up
            // aren't looked at.
            if (rowBase?.GetMembers(name).IsEmpty != false)
                fields.AppendLine($"    public {field} {name}{empty};");
            // Added even when the base holds the field: initialisers run in the order written, so
            // skipping or moving a column would shift the stream for those after it.
            reads.AppendLine($"        {name} = {read},");
        }
        // A first column Id of type int is the key itself; with Name of type string the key
        // becomes KeyOf(Name).
        var key = types[0] == "int" ? names[0] : $"KeyOf({names[0]})";
        output.AddSource(head.Table, $$"""
            // Made from the table's first two lines by the build.
            #nullable enable
            using Engine.Content;
            using Engine.Drawing;
            using Engine.Objects;
            using Framework.Base;
            using Framework.Services;

            namespace Game.Data;

            public partial class {{head.Table}}EntityGen : {{NameOf(rowBase) ?? "GenDataTableEntityBase"}}
            {
            {{fields}}
                public override int Key => {{key}};
            }

            public partial class {{head.Table}}DBModelGen : {{NameOf(modelBase) ?? $"GenDataTableDBModelBase<{head.Table}EntityGen>"}}
            {
                public override string DataTableName => "{{head.Table}}";

                protected override {{head.Table}}EntityGen ReadRow(M_MemoryStream stream) => new()
                {
            {{reads}}    };
            }

            public class {{head.Table}}DBModelGenWrapper : ConfigurableComponentWrapper<{{head.Table}}DBModelGen>;

            """);
    }

    private static string? NameOf(INamedTypeSymbol? type) =>
        type is null or { SpecialType: SpecialType.System_Object } ? null : type.ToDisplayString();

    private static void WriteList(SourceProductionContext output, ImmutableArray<string> tables)
    {
        // Sorting makes the generated list independent of the order in which the files arrive.
        var sorted = tables.Sort(StringComparer.Ordinal);
        var wrappers = sorted.Select(table => $"        excels.Add(new {table}DBModelGenWrapper());\n");
        output.AddSource("TablesAppData", $$"""
            // Made from the names of the tables by the build.
            #nullable enable
            using Framework.App;

            namespace Game.Data;

            /// <summary>Describes an application that has all tables, so that none is forgotten.</summary>
            public class TablesAppData : AppData
            {
                public TablesAppData()
                {
            {{string.Concat(wrappers)}}    }
            }

            """);
    }

    /// <summary>
    /// As a record it is compared by these three strings, so an edit to later rows gives an equal
    /// Head and no new work.
    /// </summary>
    private record struct Head(string File, string Names, string Types)
    {
        public readonly string Table => Path.GetFileNameWithoutExtension(File);

        /// <summary>The table itself. The build only shows these lines of it to the compiler, in a file of their own.</summary>
        public readonly string Source => File.Substring(File.IndexOf("/content/", StringComparison.Ordinal) + 1);
    }
}
