/*
 * Tries to copy an instance of each registered content type that isn't an engine object and can be
 * made without arguments, by instantiating an asset that holds it.
 */
using Engine.Content;
using Engine.Objects;
using Framework.World;

namespace Framework.Tests.World;

public class AuthoredTypeTests
{
    /// <summary>The game gives most holders of a record a copy of their own.</summary>
    [Fact]
    public void Whatever_content_may_name_can_be_copied()
    {
        // Registered first, so that the table below contains the world's types.
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        var refused = new List<string>();
        foreach (var type in TypeTable.All.Where(type => !type.IsAssignableTo(typeof(EngineObject)) && type.GetConstructor([]) != null))
        {
            // Refusals are gathered, so one run names them all; any other exception ends the test.
            try { Lifetime.Instantiate(new Holder { Value = Activator.CreateInstance(type) }); }
            catch (InvalidOperationException exception) { refused.Add(exception.Message); }
        }
        Assert.True(refused.Count == 0, string.Join("\n", refused));
    }

    private class Holder : ScriptableAsset
    {
        public object? Value;
    }
}
