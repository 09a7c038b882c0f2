/*
 * Generates an override for each partial class that derives from one of the bases in Members, so
 * that its struct is filled field by field. Initialize picks the classes out of the whole
 * compilation, and Write compares their fields with those of the struct. Whatever doesn't match is
 * reported as the error ACTION001, while the source is still added with the fields that do.
 */
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Tools.Actions;

/// <summary>
/// Writes the part of an authored class that copies its fields into the struct of its action, while the framework is compiled. Each field
/// of the struct takes what has the same name.
/// </summary>
[Generator(LanguageNames.CSharp)]
public sealed class FieldCopies : IIncrementalGenerator
{
    /// <summary>
    /// The strings in Members take this in at once, while their doubled braces become {0}, which
    /// string.Format fills with the struct in Write.
    /// </summary>
    private const string Essential = "in Framework.Actions.NativeActionCreateEssential essential";

    /// <summary>The bases of authored classes, each with the member that fills the struct.</summary>
    private static readonly Dictionary<string, string> Members = new()
    {
        ["NativeInstantWrapper`1"] = $"void SetNativeData(ref {{0}} data, {Essential}) => data =",
        ["NativeIntervalWrapper`1"] = $"void SetNativeData(ref {{0}} data, {Essential}) => data =",
        ["NativeBehaviorNode`1"] = $"void InitializeNativeData(ref {{0}} data, {Essential}) => data =",
        ["EntityTargetEvaluatorWrapper`1"] = "void InitializeData(ref {0} data) => data =",
        ["SpawnEntityPostprocessWrapper`1"] = "{0} Data =>",
    };

    private static readonly DiagnosticDescriptor WrongField = new("ACTION001", "A field can't be copied",
        "{0}. For more than a copy, drop 'partial' and fill the struct by hand.", "Actions", DiagnosticSeverity.Error,
        isEnabledByDefault: true);

    /// <summary>
    /// Only classes directly inside a namespace at the top of a file are seen, not nested ones. The
    /// list of bases belongs in just one part of a class: each part that has one is taken, and a
    /// second source of the same name would be refused.
    /// </summary>
    public void Initialize(IncrementalGeneratorInitializationContext context) =>
        context.RegisterSourceOutput(context.CompilationProvider, (output, compilation) =>
        {
            // A syntax provider would visit every node of the code, which takes longer than all else here.
            var partials =
                from tree in compilation.SyntaxTrees
                from room in tree.GetCompilationUnitRoot().Members.OfType<BaseNamespaceDeclarationSyntax>()
                from type in room.Members.OfType<ClassDeclarationSyntax>()
                where type.BaseList != null && type.Modifiers.Any(SyntaxKind.PartialKeyword)
                select compilation.GetSemanticModel(tree).GetDeclaredSymbol(type);
            foreach (var authored in partials)
            {
                // The search goes from the class upwards, so the nearest base counts. The key is
                // the metadata name, with the number of type parameters but without the namespace.
                var kind = GetBases(authored).FirstOrDefault(type => Members.ContainsKey(type.MetadataName));
                if (kind != null)
                    Write(output, compilation, authored, kind);
            }
        });

    private static void Write(SourceProductionContext output, Compilation compilation, INamedTypeSymbol authored, INamedTypeSymbol kind)
    {
        // The struct is the first type argument of the base: for NativeInstantWrapper<T> it is T.
        var body = kind.TypeArguments[0];
        var needed = GetFields(body);
        var copies = new StringBuilder();
        // What every action has, such as its start time, is no parameter.
        var own = GetBases(authored).TakeWhile(type => !SymbolEqualityComparer.Default.Equals(type, kind)).ToList();
        foreach (var field in needed)
        {
            // A field or property may also come from a class between the authored one and the
            // base, and the nearest wins. Any other member of that name has no type here and
            // counts as lacking.
            var source = own.SelectMany(type => type.GetMembers(field.Name)).FirstOrDefault();
            var type = (source as IFieldSymbol)?.Type ?? (source as IPropertySymbol)?.Type;
            if (type == null)
                Report($"{authored.Name} lacks the field {field.Name} that {body.Name} needs");
            else if (!compilation.HasImplicitConversion(type, field.Type))
                Report($"{authored.Name}.{field.Name} is {Show(type)}, but {body.Name} needs {Show(field.Type)}");
            else
                copies.Append($" {field.Name} = {field.Name},");
        }
        // The other direction: a public field that the struct doesn't know would be lost silently.
        // Only fields declared in the class itself are looked at; private ones and properties may
        // be extra.
        foreach (var field in GetFields(authored))
        {
            if (field.DeclaredAccessibility == Accessibility.Public && needed.All(one => one.Name != field.Name))
                Report($"{authored.Name} has the field {field.Name}, which {body.Name} lacks");
        }
        // With the fields A and B, the copies read " A = A, B = B,", and C# allows the last comma.
        // The metadata name keeps X and X<T> apart as file names.
        output.AddSource($"{authored.ContainingNamespace}.{authored.MetadataName}", $$"""
            // Made from the fields of both types by the build.
            namespace {{authored.ContainingNamespace}};

            partial class {{Show(authored)}}
            {
                protected override {{string.Format(Members[kind.MetadataName], body)}} new() {{{copies}} };
            }

            """);

        void Report(string problem) => output.ReportDiagnostic(Diagnostic.Create(WrongField, authored.Locations[0], problem));
    }

    /// <summary>
    /// GetMembers gives only what the type declares itself, nothing inherited.
    /// </summary>
    private static List<IFieldSymbol> GetFields(ITypeSymbol type) =>
        [.. type.GetMembers().OfType<IFieldSymbol>().Where(field => !field.IsStatic)];

    /// <summary>
    /// This leaves out the namespace but keeps type parameters, which the generated "partial class"
    /// line needs to name the same class.
    /// </summary>
    private static string Show(ITypeSymbol type) => type.ToDisplayString(SymbolDisplayFormat.MinimallyQualifiedFormat);

    private static IEnumerable<INamedTypeSymbol> GetBases(INamedTypeSymbol? type)
    {
        for (; type != null; type = type.BaseType)
            yield return type;
    }
}
