using Engine.Content;
using Engine.Entities;

namespace Framework.World;

/// <summary>Gives a kind the numbers of a fighter.</summary>
public abstract class NumbersWrapper : ComponentWrapper
{
    /// <summary>Whether the tables have the numbers of this kind, by level. Then these are only those of the first moment.</summary>
    public bool ReadExcel;

    protected abstract EntityNumberElements Numbers { get; }

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<EntityNumberOrigin>();
        types.Attach<EntityNumber>();
        types.Attach<EntityNumberGains>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        build.AddComponent(new EntityNumber(Numbers));
        build.AddComponent(new EntityNumberOrigin(Numbers, ReadExcel));
    }
}

/// <summary>Numbers that are authored in a list.</summary>
public class EntityCustomNumberWrapper : NumbersWrapper
{
    /// <summary>In the order of <see cref="EntityNumberTypes"/>.</summary>
    public CustomItem[] Items = [];

    protected override EntityNumberElements Numbers
    {
        get
        {
            var numbers = default(EntityNumberElements);
            for (var i = 0; i < Math.Min(Items.Length, (int)EntityNumberTypes.MAX_NONE); i++)
                numbers[i] = Items[i].Value;
            return numbers;
        }
    }
}

[Authored]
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
