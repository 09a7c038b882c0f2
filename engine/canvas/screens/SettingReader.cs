/*
 * Turns the text of an XML attribute into a typed value and sets it on a component through
 * reflection. TrySet looks for an authored field or property first; Read picks a parser by its
 * type, calls itself for the parts of lists, and asks the style sheet, the object tree or the
 * asset resolver where the text is a name. Where no member fits, the attribute may name a UiEvent,
 * to which AddCall adds a component's method. Names are looked up in the tree as it stands at that
 * moment, so the objects they mean must exist before the attribute is set.
 */
using System.Collections;
using System.Globalization;
using System.Reflection;
using System.Xml.Linq;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Engine.Text;

namespace Engine.Canvas.Screens;

/// <summary>Gives components the values that attributes hold as texts.</summary>
internal sealed class SettingReader(IAssetResolver assets, StyleSheet styles)
{
    /// <summary>
    /// Options may contain spaces, so "Low quality|High quality" makes two of them. Parts are not
    /// trimmed: spaces beside the bar stay in the text.
    /// </summary>
    private const char OptionSeparator = '|';
    /// <summary>
    /// The leading space makes the weight a word of its own, so a colour called "semibold" keeps
    /// its whole name.
    /// </summary>
    private const string Bold = " bold", Regular = " regular";

    /// <summary>False where the component has nothing of this name. Its first letter is small in the file.</summary>
    public bool TrySet(Component component, string name, XAttribute setting)
    {
        var members = AuthoredMembers.Of(component.GetType());
        // For "size" the member Size is tried first, then size. Where a type has both, the
        // capitalised one wins.
        if ((members.Find(Capitalise(name)) ?? members.Find(name)) is { } member)
        {
            var value = Read(member.Type, setting, setting.Value, component.GameObject);
            // A property setter that throws arrives wrapped in a TargetInvocationException, so the
            // inner message is the one worth showing. Read stays outside the try because its
            // errors already carry their place.
            try { member.Set!(component, value); }
            catch (Exception exception) { throw setting.Error((exception.InnerException ?? exception).Message, exception); }
            return true;
        }
        if (FindEvent(component, name) is not { } told)
            return false;
        AddCall(told, setting, component.GameObject);
        return true;
    }

    /// <summary>
    /// Without a component, the names of everything on the object except its Transform are joined.
    /// The first letter is made small as in the file, which is what TrySet reverses.
    /// </summary>
    public static IEnumerable<string> NamesOf(GameObject thing, Component? component) =>
        thing.Components.Where(one => one is not Transform && (component == null || component == one))
            .SelectMany(one => AuthoredMembers.Of(one.GetType()).Names)
            .Select(name => char.ToLowerInvariant(name[0]) + name[1..]).Distinct();

    public static bool ReadTruth(XObject at, string text) => text switch
    {
        "true" => true,
        "false" => false,
        _ => throw at.Error($"true or false belongs here, not '{text}'"),
    };

    /// <summary>The nearest object or component of this name: below the thing, then below what is around it.</summary>
    public static EngineObject? FindThing(GameObject thing, string name, Type type)
    {
        // Each step outwards searches the whole subtree again and then the object at its top, so a
        // "Label" below the thing wins over one beside it. Null comes back only after the root has
        // been searched.
        for (var around = thing.Transform; around != null; around = around.Parent)
        {
            if ((FindBelow(around.GameObject, name, type) ?? Match(around.GameObject, name, type)) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>
    /// Goes depth first: whatever lies below the first child is found before the second child.
    /// </summary>
    private static EngineObject? FindBelow(GameObject thing, string name, Type type)
    {
        foreach (var child in thing.Transform.Children)
        {
            if ((Match(child.GameObject, name, type) ?? FindBelow(child.GameObject, name, type)) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>
    /// An object with the right name but without a component of the type does not match, and the
    /// search goes on past it.
    /// </summary>
    private static EngineObject? Match(GameObject thing, string name, Type type)
    {
        if (thing.Name != name)
            return null;
        return type == typeof(GameObject) ? thing : thing.GetComponentOf(type);
    }

    private object? Read(Type type, XAttribute at, string text, GameObject thing)
    {
        // An int? is read as a plain int; reflection accepts the boxed number for both.
        type = Nullable.GetUnderlyingType(type) ?? type;
        // TryParse also accepts numerals, so text that begins with a digit is refused. Empty text
        // already fails in TryParse, which keeps text[0] from being reached.
        if (type.IsEnum)
            return Enum.TryParse(type, Capitalise(text), out var member) && !char.IsAsciiDigit(text[0])
                ? member : throw at.Error($"{type.Name} has no {text}{Spelling.SuggestOrList(text, Enum.GetNames(type))}");
        // A string is enumerable too, but not generic, and so is not split here.
        if (type.IsArray || type.IsGenericType && type.IsAssignableTo(typeof(IEnumerable)))
            return ReadList(type, at, text, thing);
        // The arms are tried from the top, so the special types must stay above EngineObject. For
        // game objects and components, empty text means null, and a name in the tree goes before
        // an asset of the same name.
        return type switch
        {
            _ when type == typeof(string) => text,
            _ when type == typeof(bool) => ReadTruth(at, text),
            _ when type == typeof(float) => at.Number(text),
            _ when type == typeof(int) =>
                int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : throw at.Error($"'{text}' is no whole number"),
            _ when type == typeof(float2) =>
                ReadNumbers(at, text) is var n && n.Length == 2 ? new float2(n) : throw at.Error("two numbers belong here"),
            _ when type == typeof(float4) => styles.FindColour(at, text),
            _ when type == typeof(Padding) => ReadPadding(at, text),
            _ when type == typeof(TextStyle) => styles.FindFont(at, text),
            _ when type == typeof(ControlLook) => ReadLook(at, text),
            _ when type == typeof(DropdownOption) => new DropdownOption(text),
            _ when type == typeof(Sprite) => ReadSprite(at, text),
            _ when type.IsAssignableTo(typeof(AssetReference)) => AssetReference.Make(type, Reference(at, text), assets),
            _ when type == typeof(GameObject) || type.IsAssignableTo(typeof(Component)) =>
                text.Length == 0 ? null : FindThing(thing, text, type) ?? assets.Find(Reference(at, text), type),
            _ when type.IsAssignableTo(typeof(EngineObject)) => assets.Find(Reference(at, text), type),
            _ => throw at.Error($"a {type.Name} fits no attribute; it stands as a JSON record in an element of the component's name"),
        };
    }

    private object ReadList(Type type, XAttribute at, string text, GameObject thing)
    {
        var element = type.GetElementType() ?? type.GenericTypeArguments[0];
        var separator = element == typeof(DropdownOption) ? OptionSeparator : ' ';
        // The element type is known only at run time, hence the reflection. Empty text leaves the
        // list empty rather than null.
        var list = (IList)Activator.CreateInstance(typeof(List<>).MakeGenericType(element))!;
        foreach (var part in text.Split(separator, StringSplitOptions.RemoveEmptyEntries))
            list.Add(Read(element, at, part, thing));
        if (!type.IsArray)
            return list;
        // A member of an array type takes no List, so the items are copied into an array of
        // exactly its element type.
        var array = Array.CreateInstance(element, list.Count);
        list.CopyTo(array, 0);
        return array;
    }

    private static float[] ReadNumbers(XObject at, string text) =>
        Array.ConvertAll(text.Split(' ', StringSplitOptions.RemoveEmptyEntries), part => at.Number(part));

    /// <summary>
    /// "4 8" gives 4 left and right and 8 above and below. Three numbers match no pattern and are
    /// refused.
    /// </summary>
    private static Padding ReadPadding(XObject at, string text) => ReadNumbers(at, text) switch
    {
        [var all] => new(all),
        [var across, var up] => new(across, across, up, up),
        [var left, var right, var top, var bottom] => new(left, right, top, bottom),
        _ => throw at.Error(
            "a padding has one number for all sides, one for left and right and one for the others, or four: left, right, top, bottom"),
    };

    /// <summary>A box, then the colour and weight of what stands on it: "tabChosen text bold". "-" leaves out the box.</summary>
    private ControlLook ReadLook(XObject at, string text)
    {
        var (ground, ink) = text.Split(' ', 2) is [var first, var second] ? (first, second) : (text, "");
        bool? isBold = ink.EndsWith(Bold, StringComparison.Ordinal) ? true
            : ink.EndsWith(Regular, StringComparison.Ordinal) ? false
            : null;
        ink = ink.Replace(Bold, "").Replace(Regular, "");
        return new(ground == "-" ? null : ReadSprite(at, ground), ink.Length > 0 ? styles.FindColour(at, ink) : null, isBold);
    }

    private Sprite? ReadSprite(XObject at, string text)
    {
        // Boxes of the style sheet go before assets, so a box hides an asset with the same name.
        if (styles.FindBox(text) is { } box)
            return box;
        // The asset error is replaced only where a box has a similar name, since a misspelt box is
        // then the likelier cause. Otherwise it passes through unchanged.
        try { return (Sprite?)assets.Find(Reference(at, text), typeof(Sprite)); }
        catch (ContentException exception) when (styles.SuggestBox(text) is { Length: > 0 } meant)
        {
            throw at.Error($"there is no box {text}{meant}", exception);
        }
    }

    /// <summary>
    /// Carries the attribute's file and line along, so that errors about the asset can point into
    /// the XML.
    /// </summary>
    private static AuthoredValue Reference(XObject at, string text)
    {
        var (file, line) = at.FindPlace();
        return AuthoredValue.OfText(text, file, line);
    }

    /// <summary>
    /// Only a property whose type is UiEvent&lt;&gt; itself counts, not one derived from it. An
    /// event that is still null is treated as not there, and TrySet then returns false.
    /// </summary>
    private static object? FindEvent(Component component, string name) =>
        component.GetType().GetProperty(Capitalise(name), BindingFlags.Instance | BindingFlags.Public)
            is { PropertyType: { IsGenericType: true } type } property
        && type.GetGenericTypeDefinition() == typeof(UiEvent<>) ? property.GetValue(component) : null;

    /// <summary>"Object.Method", or "Method" of one of the object's own components, perhaps with an argument: "PlayAudio(2)".</summary>
    private static void AddCall(object told, XAttribute at, GameObject thing)
    {
        // The argument is cut off before the call is split at its dot, so "Fade(0.5)" keeps 0.5
        // whole. "Shop.Open(3)" gives the owner Shop, the method Open and the argument "3".
        var (call, argument) = at.Value.TrimEnd(')').Split('(') is [var before, var inside] ? (before, inside) : (at.Value, "");
        var (owner, method) = call.Split('.') is [var first, var second] ? (first, second) : ("", call);
        var target = owner.Length == 0
            ? thing
            : FindThing(thing, owner, typeof(GameObject)) as GameObject ?? throw at.Error($"the screen has no object {owner}");
        // Where several components have the method, the last one on the object is called.
        var component = Array.FindLast(target.Components, one => one.GetType().GetMethod(method) != null)
            ?? throw at.Error($"{target.Name} has no component with a public method {method}");
        // The int only satisfies nameof; the method is taken from the event's actual type. Invoke
        // wraps what Add throws, so the inner message is passed on with the attribute's place.
        var add = told.GetType().GetMethod(nameof(UiEvent<int>.Add), [typeof(Component), typeof(string), typeof(string)])!;
        try { add.Invoke(told, [component, method, argument]); }
        catch (TargetInvocationException exception) { throw at.Error(exception.InnerException!.Message); }
    }

    private static string Capitalise(string name) => name.Length == 0 ? name : char.ToUpperInvariant(name[0]) + name[1..];
}
