using Engine.Entities;

namespace Framework.World;

/// <summary>The numbers of a fighter.</summary>
public class EntityCustomNumberWrapper : ComponentWrapper
{
    /// <summary>Whether the tables have the numbers of this kind, by level. Then these are only those of the first moment.</summary>
    public bool ReadExcel;

    /// <summary>In the order of <see cref="EntityNumberTypes"/>.</summary>
    public CustomItem[] Items = [];

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<EntityNumberOrigin>();
        types.Attach<EntityNumber>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        var numbers = default(EntityNumberElements);
        for (var i = 0; i < Math.Min(Items.Length, (int)EntityNumberTypes.MAX_NONE); i++)
            numbers[i] = Items[i].Value;
        build.AddComponent(new EntityNumber(numbers));
        build.AddComponent(new EntityNumberOrigin(numbers, ReadExcel));
    }
}

public class CustomItem
{
    /// <summary>For authors only: the place decides which number it is.</summary>
    public string Key = "";
    public float Value;
}

/// <summary>Lets a kind have resources, none of which it has at first.</summary>
public class EntityResourceWrapper : EmptyComponentWrapper<EntityResources>;

/// <summary>The resources that a kind begins with.</summary>
public class EntityResourcesWrapper : ComponentWrapper<EntityResources>;
