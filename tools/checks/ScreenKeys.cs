using System.Reflection;
using Engine.Objects;
using Framework.Ui;
using Game.Screens;
using Orvek.UIControls;

namespace Tools;

/// <summary>A control must be what the class of its screen, or of its list item, takes it for: a view may say that with "as".</summary>
public sealed class ScreenKeys : IContentCheck
{
    private static readonly MethodInfo Make = typeof(UiPropertyFactory).GetMethod(nameof(UiPropertyFactory.Create))!;

    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        CanvasPropertyFactory.Initilize();
        return from source in content.Assets
               from view in FindViews(source.Asset as GameObject)
               let file = Path.GetFileNameWithoutExtension(source.File)
               let name = view is not UiListitem
                   ? file + "ViewBase"
                   : (view.GameObject == source.Asset ? file : view.Name) + "BusinessBase`1"
               let known = typeof(UIDefines).Assembly.GetType($"{typeof(UIDefines).Namespace}.{name}")
               where known != null
               from element in view.elements.elements
               let kind = known.GetField("m_" + element.Key, BindingFlags.Instance | BindingFlags.NonPublic)?.FieldType
               where kind != null && !Fits(element, kind)
               select $"{source}: {element.Key} is a {element.Element!.GetType().Name}, which can't be used as {kind.Name}";
    }

    private static List<UiViewComponent> FindViews(GameObject? asset)
    {
        var views = new List<UiViewComponent>();
        asset?.GetComponentsInChildren(views, includeInactive: true);
        return views;
    }

    private static bool Fits(UiElement element, Type kind) =>
        Make.MakeGenericMethod(kind).Invoke(UiPropertyFactory.Instance, [element]) is IUiProperty property
            && property.Initialize(element.Key, element, null!, false);
}
