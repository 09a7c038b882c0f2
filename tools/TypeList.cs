/*
 * Yields the lines of a Markdown reference to the types in TypeTable, with their summaries, fields
 * and default values. Write first reads the XML documentation into a lookup by member id, then
 * sorts the types with a public parameterless constructor into Chapters by what Bases finds for
 * each. FindParts starts from those listed types and follows their fields to further types, which
 * make up the last chapter. Summaries are found only if NameOf spells a type just as the ids in
 * the documentation do.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Engine.Content;
using Framework.Actions;
using Framework.Ai;
using Framework.Presentation;
using Framework.World;

namespace Tools;

/// <summary>Lists what skills, minds and kinds of entities can be made of, with the sentences that stand in the code.</summary>
public static partial class TypeList
{
    /// <summary>
    /// NameKind writes an enum of up to 24 names out behind its field, and FindParts gives one of
    /// 25 or more an entry of its own. Both need the same limit, or an enum would be listed twice
    /// or not at all.
    /// </summary>
    private const int FewNames = 24;

    /// <summary>A type belongs to the first chapter that fits.</summary>
    private static readonly (string Title, Type Base)[] Chapters =
    [
        ("Tracks of skills", typeof(NativeActionSequence)),
        ("Conditions", typeof(SkillNativeConditionWrapper<>)),
        ("Actions of skills", typeof(INativeActionWrapper)),
        ("What skills show", typeof(RpAbstractAction)),
        ("Tasks of minds and stories", typeof(BehaviorTask)),
        ("Components of kinds", typeof(IComponentWrapper)),
        ("Parts of bodies", typeof(IActorBodyComponentWrapper)),
    ];

    /// <summary>The files into which the compiler has written the code's summaries.</summary>
    public static IEnumerable<string> Sources => TypeTable.All.Select(type => type.Assembly.GetName().Name!).Distinct()
        .Select(name => Path.Combine(AppContext.BaseDirectory, "../../../obj", name, "release", name + ".xml"));

    /// <summary>
    /// The lines are made while the caller reads them, so files and types are only looked at then.
    /// </summary>
    public static IEnumerable<string> Write()
    {
        // A missing file only costs the texts: the types are still listed. A lookup gives an empty
        // sequence for an unknown id, so no later step has to check for it.
        var texts = Sources.Where(File.Exists)
            .SelectMany(file => XDocument.Load(file).Descendants("member")).Where(member => member.Element("summary") != null)
            .ToLookup(member => (string)member.Attribute("name")!, member => Flatten(member.Element("summary")!));
        yield return "Written by ./play and ./test. Behind each field stands what it takes, and what it is if nobody says so.";
        // FindIndex gives -1 for a type that fits no chapter. Those stay in the lookup under -1,
        // which nothing below asks for.
        var listed = TypeTable.All.Where(type => type.GetConstructor(Type.EmptyTypes) != null)
            .ToLookup(type => Array.FindIndex(Chapters, chapter => Bases(type).Contains(chapter.Base)));
        // The order of the chapters is kept, and FindParts takes these types as already known.
        var types = Enumerable.Range(0, Chapters.Length).SelectMany(chapter => listed[chapter]).ToList();
        foreach (var (title, chapter) in Chapters.Select((chapter, index) => (chapter.Title, listed[index]))
            .Append(("What their fields take", FindParts(types))))
        {
            yield return $"\n# {title}\n";
            foreach (var type in chapter.OrderBy(type => type.Name, StringComparer.Ordinal))
            {
                // The summary of an action may stand at the code that it runs.
                var actions = Bases(type).SelectMany(one => one.GenericTypeArguments).Where(IsAction).ToList();
                // The type's own summary comes first; those of its actions only count if it has
                // none.
                var text = actions.Prepend(type).Select(Describe).FirstOrDefault(text => text != null);
                yield return $"- **{type.Name.Split('`')[0]}** {text}";
                foreach (var field in WriteFields(type, [.. Bases(type), .. actions]))
                    yield return field;
            }
        }

        string? Describe(Type type) => texts[$"T:{NameOf(type)}"].FirstOrDefault();

        IEnumerable<string> WriteFields(Type type, List<Type> places)
        {
            // Enums have no parameterless constructor to be found above, so they come here only by
            // FindParts, with more than FewNames names.
            if (type.IsEnum)
            {
                yield return $"  - {string.Join(" | ", Enum.GetNames(type))}";
                yield break;
            }
            var members = AuthoredMembers.Of(type);
            // A fresh instance shows what each field holds if nobody sets it. Both ways into the
            // list make sure that one can be created without arguments.
            var made = Activator.CreateInstance(type)!;
            foreach (var name in members.Names)
            {
                var member = members.Find(name)!;
                // The places go from the type over its bases and interfaces to its actions, and
                // the first summary wins. The prefix "F:" finds fields only.
                var text = places.SelectMany(place => texts[$"F:{NameOf(place)}.{name}"]).FirstOrDefault();
                yield return $"  - {name}: {NameKind(member.Type)}{WriteDefault(member.Get(made))}{(text == null ? "" : $". {text}")}";
            }
        }
    }

    /// <summary>What the fields of these types lead to, if it has fields itself, or more names than stand behind a field.</summary>
    private static IEnumerable<Type> FindParts(List<Type> types)
    {
        // Only types from the assemblies of the listed ones can be parts, which keeps those of the
        // runtime, such as String, out.
        var ours = types.Select(type => type.Assembly).ToHashSet();
        var found = types.ToList();
        var known = types.Select(NameOf).ToHashSet();
        // The list grows while it is walked, so that parts of parts are found, too. A foreach
        // would throw here.
        for (var i = 0; i < found.Count; i++)
        {
            if (found[i].IsEnum)
                continue;
            var members = AuthoredMembers.Of(found[i]);
            // Add is true only the first time, which ends the search where types refer to each
            // other. As NameOf drops type arguments, a generic type enters once, with the
            // arguments met first.
            found.AddRange(members.Names.SelectMany(name => Unwrap(members.Find(name)!.Type)).Where(IsPart)
                .Where(type => known.Add(NameOf(type))));
        }
        return found.Skip(types.Count);

        // A struct needs no declared constructor, as it can be created anyway; a class does.
        bool IsPart(Type type) => ours.Contains(type.Assembly) && (type.IsEnum
            ? Enum.GetNames(type).Length > FewNames
            : (type.IsValueType || type.GetConstructor(Type.EmptyTypes) != null) && AuthoredMembers.Of(type).Names.Any());
    }

    /// <summary>The type and all that it is a list of.</summary>
    private static IEnumerable<Type> Unwrap(Type type) =>
        (type.IsArray ? [type.GetElementType()!] : type.GenericTypeArguments).SelectMany(Unwrap).Prepend(type);

    private static bool IsAction(Type type) => type.IsAssignableTo(typeof(INativeAction));

    /// <summary>The type, those from which it derives and its interfaces, generic ones also without their arguments.</summary>
    private static IEnumerable<Type> Bases(Type type)
    {
        // For a class A that derives from B<int>, this gives A, B<int> and B<>. The open form lets
        // a chapter name a generic base without its arguments.
        for (var one = type; one != null && one != typeof(object); one = one.BaseType)
        {
            yield return one;
            if (one.IsGenericType)
                yield return one.GetGenericTypeDefinition();
        }
        foreach (var one in type.GetInterfaces())
            yield return one;
    }

    /// <summary>
    /// Documentation ids put a dot where FullName has a plus before a nested type, and know generic
    /// types only by their definition: Outer+Inner`1 becomes Outer.Inner`1.
    /// </summary>
    private static string NameOf(Type type) =>
        (type.IsGenericType ? type.GetGenericTypeDefinition() : type).FullName!.Replace('+', '.');

    private static string NameKind(Type type)
    {
        // An int? is written as Int32, like an int.
        if (Nullable.GetUnderlyingType(type) is { } value)
            return NameKind(value);
        if (type.IsEnum && Enum.GetNames(type) is { Length: <= FewNames } names)
            return string.Join(" | ", names);
        if (!type.IsGenericType)
            return type.Name;
        // The name of a generic type ends in a backtick and a count, which is cut off: List<int>
        // becomes "List of Int32".
        return $"{type.Name.Split('`')[0]} of {string.Join(", ", type.GenericTypeArguments.Select(NameKind))}";
    }

    /// <summary>
    /// Zero and false are written, but null, empty strings, lists and structs give nothing. The
    /// invariant culture keeps the output the same on every machine.
    /// </summary>
    private static string WriteDefault(object? value) => value switch
    {
        string { Length: > 0 } or bool or Enum => $" = {value}",
        IFormattable number when value.GetType().IsPrimitive => $" = {number.ToString(null, CultureInfo.InvariantCulture)}",
        _ => "",
    };

    private static string Flatten(XElement summary)
    {
        // An empty element has no text of its own, so the last part of its cref or name takes its
        // place: T:Engine.Thing becomes Thing. ToList is needed because replacing changes the tree
        // that is being walked.
        foreach (var named in summary.Descendants().Where(inner => inner.IsEmpty).ToList())
            named.ReplaceWith(((string?)named.Attribute("cref") ?? (string?)named.Attribute("name") ?? "").Split('.')[^1]);
        return Blanks().Replace(summary.Value, " ").Trim();
    }

    [GeneratedRegex(@"\s+")]
    private static partial Regex Blanks();
}
