/*
 * Checks a handwritten class against the code generated for its view. Find takes the known keys
 * and handlers from that code, walks the syntax of the class, and yields a place and a message for
 * each m_ name or override that neither the view nor the framework's base class explains. It works
 * on names and syntax because the generated base is not yet part of the compilation.
 */
using System.Text.RegularExpressions;
using Engine.Content;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Tools.Screens;

/// <summary>
/// Finds the keys that the class of a screen names and its view lacks. The compiler would only speak of missing members, in a class that
/// nobody has written.
/// </summary>
internal static class UnknownKeys
{
    /// <summary>
    /// These patterns must fit the wording of UIViewTemplates: " m_title = null!" gives title, and
    /// " void OnTitleClick(" gives OnTitleClick.
    /// </summary>
    private static readonly Regex Fields = new(@" m_(\w+) = null!"), Handlers = new(@" void (\w+)\(");

    public static IEnumerable<(Location Place, string Problem)> Find(ViewClass view, INamedTypeSymbol user, Compilation compilation)
    {
        // The base is an unresolved type here but still has its name, without type arguments. A
        // class with another direct base is left alone.
        if (user.BaseType?.Name != view.OwnClass + "Base")
            yield break;
        var (keys, handlers) = (Read(Fields, view.Code), Read(Handlers, view.Code));
        // Stands in for the unresolved base, where a walk up from the class itself ends. The `1
        // marks one type parameter.
        var frame = compilation.GetTypeByMetadataName("Framework.Ui." + (view.IsItem ? "AbstractItemBusiness`1" : "AbstractUiBusiness"));
        foreach (var node in user.DeclaringSyntaxReferences.SelectMany(part => part.GetSyntax().DescendantNodes()))
        {
            if (node is IdentifierNameSyntax name && FindKey(name) is { } key && !keys.Contains(key)
                && !Has(user, name.Identifier.Text) && !Has(frame, name.Identifier.Text))
                yield return (name.GetLocation(), $"{view.File} has no element with the key {key}{Spelling.Suggest(key, keys)}");
            // Has climbs as far as object, so an override of ToString isn't reported.
            if (node is MethodDeclarationSyntax method && method.Modifiers.Any(SyntaxKind.OverrideKeyword)
                && method.Identifier.Text is var handler && !handlers.Contains(handler) && !Has(frame, handler))
                yield return (method.Identifier.GetLocation(), $"{view.File} has no key that calls {handler}{Suggest(handler)}");
        }

        string Suggest(string handler)
        {
            // Events without parameters belong to no key, so they are offered beside the handlers.
            var general = FindEvents(frame).Distinct().ToList();
            return Spelling.Suggest(handler, handlers.Concat(general)) is { Length: > 0 } meant
                ? meant : $"; without a key, there are {string.Join(", ", general)}";
        }
    }

    /// <summary>What every screen or list item is told.</summary>
    private static IEnumerable<string> FindEvents(INamedTypeSymbol? type) => type == null ? [] :
        type.GetMembers().OfType<IMethodSymbol>().Where(method => method is { IsVirtual: true, Parameters.IsEmpty: true }
            && method.Name.StartsWith("On", StringComparison.Ordinal)).Select(method => method.Name).Concat(FindEvents(type.BaseType));

    /// <summary>The key in the name of a field, unless that belongs to something else.</summary>
    private static string? FindKey(IdentifierNameSyntax name)
    {
        // In other.m_x, other?.m_x and m_x: the name belongs to something else. In this.m_x and
        // m_x.Text it is the class's own.
        var isForeign = name.Parent is MemberBindingExpressionSyntax or NameColonSyntax
            || (name.Parent is MemberAccessExpressionSyntax access && access.Name == name && access.Expression is not ThisExpressionSyntax);
        return !isForeign && name.Identifier.Text.StartsWith("m_", StringComparison.Ordinal) ? name.Identifier.Text.Substring(2) : null;
    }

    private static bool Has(INamedTypeSymbol? type, string member) =>
        type != null && (!type.GetMembers(member).IsEmpty || Has(type.BaseType, member));

    private static List<string> Read(Regex names, string code) =>
        [.. names.Matches(code).Cast<Match>().Select(match => match.Groups[1].Value)];
}
