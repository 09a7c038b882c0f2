namespace Tools.Screens;

/// <summary>What the classes of a screen or a list item look like.</summary>
internal static class UIViewTemplates
{
    public const string UIViewBaseTemplate = """
        // Made from the view file by the build.
        #nullable enable
        using Framework.Ui;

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
        using Framework.Ui;

        namespace Game.Screens;

        public abstract class ${ItemName}BusinessBase<T> : AbstractItemBusiness<T>
        {
        ${PropertysDeclaration}
            protected override void OnInitialized()
            {
                base.OnInitialized();
        ${PropertysAssignment}    }
        }

        """;

    /// <summary>The component that lets a list make the item's businesses.</summary>
    public const string ListItemBusinessWrapperTemplate = """

        public class ${ItemName}BusinessWrapper : UiListitemBusinessProvider<${ItemName}Business>;

        """;

    public const string PropertyDeclarationTemplate = "    protected {0} m_{1} = null!;\n";
    public const string PropertyAssignmentTemplate = "        m_{1} = GetProperty<{0}>(\"{2}\")!;\n";

    /// <summary>Calls an element's handler when the framework names its key.</summary>
    public const string EventHanderTemplate = """
                    case "${KeyName}":
                        ${KeyEventFuncName}(${Argument});
                        break;

        """;

    public const string EventVirtualFuncTemplate = """

            protected virtual void ${KeyEventFuncName}(${Parameter}) { }

        """;

    public const string EventDispatchTemplate = """

            public virtual void ${Event}
            {
                switch (key)
                {
        ${Handlers}        }
            }

        """;
}
