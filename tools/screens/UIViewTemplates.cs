namespace Tools.Screens;

/// <summary>The text of the classes that are generated for screens and list items.</summary>
internal static class UIViewTemplates
{
    public const string UIViewBaseTemplate = """
        // Made from the view file by the build.
        #nullable enable
        using Engine.Canvas;
        using Framework.Ui;
        using Orvek.UIControls;

        namespace Game.Screens;

        public abstract class ${UINAME}ViewBase : AbstractUiBusiness${UIInterface}
        {
        ${PropertysDeclaration}
            protected override void OnInitialized()
            {
                base.OnInitialized();
        ${PropertysAssignment}    }
        ${OtherFunc}}

        """;

    /// <summary>For a screen whose class nobody has written yet.</summary>
    public const string UIViewTemplate = """

        public class ${UINAME}View : ${UINAME}ViewBase;

        """;

    public const string ListItemBusinessBaseTemplate = """
        // Made from the view file by the build.
        #nullable enable
        using Engine.Canvas;
        using Framework.Ui;
        using Orvek.UIControls;

        namespace Game.Screens;

        public abstract class ${ItemName}BusinessBase<T> : AbstractItemBusiness<T>${UIInterface}
        {
        ${PropertysDeclaration}
            protected override void OnInitialized()
            {
                base.OnInitialized();
        ${PropertysAssignment}    }
        ${OtherFunc}}

        """;

    /// <summary>For a list item whose class nobody has written yet.</summary>
    public const string ListItemBusinessTemplate = """

        public class ${ItemName}Business : ${ItemName}BusinessBase<object>;

        """;

    /// <summary>The component that lets a list make the item's businesses.</summary>
    public const string ListItemBusinessWrapperTemplate = """

        public class ${ItemName}BusinessWrapper : UiListitemBusinessProvider<${ItemName}Business>;

        """;

    public const string PropertyDeclarationTemplate = "    protected {0} m_{1} = null!;\n";
    public const string PropertyAssignmentTemplate = "        m_{1} = GetProperty<{0}>(\"{1}\")!;\n";

    /// <summary>Implements a method of the framework for the events of all keys, and calls the method for each single key.</summary>
    public const string EventDispatchTemplate = """

            public virtual void ${Event}(string key${Parameters})
            {
                switch (key)
                {
        ${Handlers}        }
            }

        """;

    public const string EventHanderTemplate = """
                    case "${KeyName}":
                        ${KeyEventFuncName}(${Arguments});
                        break;

        """;

    public const string EventVirtualFuncTemplate = """

            protected virtual void ${KeyEventFuncName}(${Parameters}) { }

        """;

    /// <summary>The handler for areas that are only clicked, as most are.</summary>
    public const string UIPointerEventFuncTemplate = """

            protected virtual void ${KeyEventFuncName}(${Parameters})
            {
                if (type == UiPointerEventType.Click)
                    On${Name}Click();
            }

            protected virtual void On${Name}Click() { }

        """;

    /// <summary>The handler for elements that can be dragged.</summary>
    public const string UIDragFuncTemplate = """

            protected virtual void ${KeyEventFuncName}(${Parameters})
            {
                if (type == UiPointerEventType.BeginDrag)
                    On${Name}BeginDrag(data!);
                else if (type == UiPointerEventType.Dragging)
                    On${Name}Drag(data!);
                else if (type == UiPointerEventType.EndDrag)
                    On${Name}EndDrag(data!);
            }

            protected virtual void On${Name}BeginDrag(PointerEventData data) { }

            protected virtual void On${Name}Drag(PointerEventData data) { }

            protected virtual void On${Name}EndDrag(PointerEventData data) { }

        """;
}
