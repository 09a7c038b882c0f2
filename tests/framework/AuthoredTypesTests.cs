/*
 * Clones one instance of every registered type of the combat world's assembly that has a public
 * parameterless constructor and is no engine object. Refusals are gathered, so that one run names
 * them together.
 */
using Engine.Content;
using Engine.Objects;
using Framework.World;

namespace Framework.Tests;

public class AuthoredTypesTests
{
    /// <summary>Most holders of a record get a copy of their own.</summary>
    [Fact]
    public void Whatever_content_can_make_can_be_copied()
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        var problems = new List<string>();
        foreach (var type in TypeTable.All)
        {
            if (type.Assembly != typeof(CombatWorld).Assembly || type.IsAssignableTo(typeof(EngineObject)) || type.GetConstructor([]) == null)
                continue;
            // Only InvalidOperationException is gathered. Another exception, such as one wrapped
            // around a failing constructor, ends the test at once.
            try { Lifetime.Instantiate(new Holder { Record = Activator.CreateInstance(type) }); }
            catch (InvalidOperationException exception) { problems.Add(exception.Message); }
        }
        Assert.True(problems.Count == 0, string.Join("\n", problems.Distinct()));
    }

    private class Holder : ScriptableAsset
    {
        public object? Record;
    }
}
