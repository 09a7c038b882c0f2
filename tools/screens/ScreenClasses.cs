/*
 * Turns view files into C# source during the build. Initialize joins each .xml view with the
 * .styles sheet, Write parses the pair into ViewClass values, and the registered outputs add their
 * code or report diagnostics. A view that can't be read travels the same way, as a ViewClass with
 * a Problem. The compilation is joined only after the parsing, so an edit to C# code alone doesn't
 * parse the views again.
 */
using System.Collections.Immutable;
using System.Text;
using System.Xml;
using System.Xml.Linq;
using Engine.Canvas.Screens;
using Engine.Content;
using Microsoft.CodeAnalysis;

namespace Tools.Screens;

/// <summary>
/// Writes the base classes of screens and list items from their view files while the game is compiled, and names each key that a class uses
/// and its view lacks.
/// </summary>
[Generator(LanguageNames.CSharp)]
public sealed class ScreenClasses : IIncrementalGenerator
{
    private static readonly DiagnosticDescriptor BrokenView =
        new("VIEW001", "A view can't be read", "{0}", "Views", DiagnosticSeverity.Error, isEnabledByDefault: true);

    private static readonly DiagnosticDescriptor MissingKey =
        new("VIEW002", "A view lacks a key", "{0}", "Views", DiagnosticSeverity.Error, isEnabledByDefault: true);

    private static readonly DiagnosticDescriptor MissingView =
        new("VIEW003", "A view is missing", "{0}", "Views", DiagnosticSeverity.Error, isEnabledByDefault: true);

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        // Collect makes one value of the sheet, so that each view can be paired with it; a change
        // there writes the classes of all views again.
        var sheet = Read(context, ".styles").Collect();
        var classes = Read(context, ".xml").Combine(sheet).SelectMany((files, _) => Write(files.Left, files.Right));
        // Whether a view is missing can be told only from all classes together, hence the second
        // Collect.
        context.RegisterSourceOutput(classes.Collect().Combine(context.CompilationProvider), FindMissingViews);
        context.RegisterSourceOutput(classes.Combine(context.CompilationProvider), (output, pair) =>
        {
            var (written, compilation) = pair;
            if (written.Problem.Length > 0)
            {
                // There is no location to give, so the problem's text names the file itself.
                output.ReportDiagnostic(Diagnostic.Create(BrokenView, null, written.Problem));
                return;
            }
            // The compilation doesn't hold this generator's own output, so null means that the
            // class has not been written by hand.
            var own = compilation.GetTypeByMetadataName("Game.Screens." + written.OwnClass);
            output.AddSource(written.Name, written.Complete(isWritten: own != null));
            foreach (var (place, problem) in own == null ? [] : UnknownKeys.Find(written, own, compilation))
                output.ReportDiagnostic(Diagnostic.Create(MissingKey, place, problem));
        });
    }

    /// <summary>Names the classes that derive from one that no view has brought.</summary>
    private static void FindMissingViews(SourceProductionContext output, (ImmutableArray<ViewClass> Written, Compilation Compilation) pair)
    {
        // Broken views count as known too, so that their classes aren't also reported as having no
        // view.
        var known = pair.Written.Select(view => view.OwnClass + "Base").ToList();
        foreach (var user in pair.Compilation.GetSymbolsWithName(_ => true, SymbolFilter.Type).OfType<INamedTypeSymbol>())
        {
            // All generated bases are error types here, even those whose view exists; only the
            // list of known names tells them apart.
            if (user.BaseType is { TypeKind: TypeKind.Error, Name: var name } && name.EndsWith("ViewBase", StringComparison.Ordinal)
                && !known.Contains(name))
            {
                var view = name.Substring(0, name.Length - "ViewBase".Length);
                var problem = $"there is no view {view}.xml{Spelling.Suggest(view, pair.Written.Select(one => one.Name))}";
                output.ReportDiagnostic(Diagnostic.Create(MissingView, user.Locations[0], problem));
            }
        }
    }

    private static IncrementalValuesProvider<(string Path, string Text)> Read(
        IncrementalGeneratorInitializationContext context, string ending) =>
        context.AdditionalTextsProvider.Where(file => file.Path.EndsWith(ending, StringComparison.Ordinal))
            .Select((file, cancel) => (FindSource(file.Path), file.GetText(cancel)!.ToString()));

    /// <summary>The view itself. The build shows the compiler another file, with nothing but its keyed elements.</summary>
    private static string FindSource(string path) => path.Substring(path.IndexOf("/content/", StringComparison.Ordinal) + 1);

    private static XElement Parse(string text)
    {
        using var reader = new ScreenXml(new MemoryStream(Encoding.UTF8.GetBytes(text)));
        return XElement.Load(reader);
    }

    private static IEnumerable<ViewClass> Write((string Path, string Text) view, ImmutableArray<(string Path, string Text)> sheets)
    {
        // Follows whichever file is being parsed, so that the catch below names the right one.
        var file = view.Path;
        try
        {
            var root = Parse(view.Text);
            file = sheets.Single().Path;
            var styles = new StyleSheet(Parse(sheets.Single().Text));
            file = view.Path;
            // The list is filled inside the try because ViewClass.Write is lazy: its XmlExceptions
            // would otherwise come after the catch is left.
            return [.. ViewClass.Write(Path.GetFileNameWithoutExtension(view.Path), root, styles)
                .Select(written => written with { File = file })];
        }
        catch (XmlException exception)
        {
            return [new(Path.GetFileNameWithoutExtension(view.Path), false, "", $"{file}: {exception.Message}")];
        }
    }
}
