using System.Reflection;
using System.Text;
using System.Text.RegularExpressions;
using Engine.Canvas;
using Engine.Objects;
using Framework.Ui;
using Game.Screens;
using Orvek.UIControls;

namespace Tools;

/// <summary>
/// A control must be what the class of its screen, or of its list item, takes it for: a view may say that with "as". If it is a button that
/// players see, the class does something when it is pressed.
/// </summary>
public sealed class ScreenKeys : IContentCheck
{
    private const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    private static readonly MethodInfo Make = typeof(UiPropertyFactory).GetMethod(nameof(UiPropertyFactory.Create))!;

    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        CanvasPropertyFactory.Initilize();
        return from source in content.Assets
               from view in FindViews(source.Asset as GameObject)
               let user = FindClass(source, view)
               where user != null
               from element in view.elements.elements
               let problem = FindProblem(element, view, user)
               where problem != null
               select $"{source}:{FindLine(source, element.Key)}: {problem}";
    }

    private static List<UiViewComponent> FindViews(GameObject? asset)
    {
        var views = new List<UiViewComponent>();
        asset?.GetComponentsInChildren(views, includeInactive: true);
        return views;
    }

    private static Type? FindClass(AssetSource source, UiViewComponent view)
    {
        var file = Path.GetFileNameWithoutExtension(source.File);
        var name = view is not UiListitem ? file + "View" : (view.GameObject == source.Asset ? file : view.Name) + "Business";
        return typeof(UIDefines).Assembly.GetType($"{typeof(UIDefines).Namespace}.{name}");
    }

    /// <summary>Whether the class handles all its buttons in one method, and none in a method of its own.</summary>
    private static bool TakesAll(UiViewComponent view, Type user) =>
        !view.elements.elements.Exists(element => element.Element is Button && IsWritten(NameHandler(element), user))
        && IsWritten("OnClicked", user);

    private static string? FindProblem(UiElement element, UiViewComponent view, Type user)
    {
        if (user.GetField("m_" + element.Key, Members)?.FieldType is { } kind && !Fits(element, kind))
            return $"{element.Key} is a {element.Element!.GetType().Name}, which can't be used as {kind.Name}";
        var handler = NameHandler(element);
        return element.Element is Button button && IsShown(button.Transform) && !IsWritten(handler, user) && !TakesAll(view, user)
            ? $"nothing happens when {element.Key} is pressed: the class {user.Name} has no {handler}"
            : null;
    }

    private static string NameHandler(UiElement element) => $"On{char.ToUpperInvariant(element.Key[0])}{element.Key[1..]}Click";

    /// <summary>The build makes an empty one in the base class.</summary>
    private static bool IsWritten(string method, Type user) =>
        user.GetMethod(method, Members) is { } written && written.DeclaringType!.Name.Split('`')[0] != user.Name + "Base";

    private static bool Fits(UiElement element, Type kind) =>
        Make.MakeGenericMethod(kind).Invoke(UiPropertyFactory.Instance, [element]) is IUiProperty property
            && property.Initialize(element.Key, element, null!, false);

    private static bool IsShown(Transform? part) => part == null || (part.GameObject.IsActive && IsShown(part.Parent));

    private static int FindLine(AssetSource source, string key)
    {
        var text = Encoding.UTF8.GetString(source.Bytes);
        return 1 + text.AsSpan(0, Regex.Match(text, $"""\bkey\s*=\s*["']{key}["']""").Index).Count('\n');
    }
}
