using Engine.Content;
using Framework.App;

namespace Tools.Tests;

public sealed class TypeListTests
{
    /// <summary>The first sentence stands at the struct that the action runs. What its fields take is listed, too.</summary>
    [Fact]
    public void An_action_is_listed_with_what_it_does_and_takes()
    {
        ContentAssembly.Register(typeof(GameApp).Assembly);
        var lines = TypeList.Write().ToList();
        var action = lines.IndexOf("- **SkillKillAction** Makes an entity die after some time at the latest.");
        Assert.Contains("  - Delta: Single = 0. The longest time until the death in seconds.", lines[action..(action + 4)]);
        var selector = lines.FindIndex(line => line.StartsWith("- **VariableEntitySelector**", StringComparison.Ordinal));
        Assert.Contains("  - Relation: Self | Parent | Group = Self", lines[selector..(selector + 3)]);
    }
}
