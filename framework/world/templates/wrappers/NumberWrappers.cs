using Engine.Content;
using Engine.Entities;

namespace Framework.World;

/// <summary>Gives a kind of entity the numbers of a fighter.</summary>
public abstract class NumbersWrapper : ComponentWrapper
{
    /// <summary>Whether the tables hold the numbers, by level. The authored ones are then used only until those are applied.</summary>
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
    /// <summary>The numbers in the order of <see cref="EntityNumberTypes"/>.</summary>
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
    /// <summary>The name that authors see. Only the place in the list decides which number it is.</summary>
    public string Key = "";
    public float Value;
}

/// <summary>Gives a kind of entity resources, which are all 0 at first.</summary>
public class EntityResourceWrapper : EmptyComponentWrapper<EntityResources>;

/// <summary>Gives a kind of entity its initial resources.</summary>
public class EntityResourcesWrapper : ComponentWrapper<EntityResources>;
