/*
 * Checks how ComponentRegistry numbers component types, what it refuses and what it knows of their
 * layout. The registry is static and shared by all tests, so they compare numbers with each other
 * or with an earlier count and never expect fixed ones. Each test registers the assembly it needs
 * first, which may be repeated without harm.
 */
using System.Reflection;
using System.Reflection.Emit;
using Engine.Entities;

namespace Engine.Tests.Entities;

public class ComponentRegistryTests
{
    [Fact]
    public void Types_are_numbered_by_full_name_and_keep_their_numbers()
    {
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        Type[] ours = [typeof(Ballast), typeof(Health), typeof(Item), typeof(Look), typeof(Marked), typeof(Owner), typeof(Velocity)];
        var numbers = ours.Select(ComponentRegistry.IndexOf).ToArray();
        // The types are listed by name, so their numbers must already be in rising order.
        Assert.Equal(numbers.Order(), numbers);
        Assert.True(ComponentRegistry.IndexOf<Translation>() < numbers[0]);

        // Registering again must not move a number, since an index already handed out would then
        // point to another type.
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        Assert.Equal(numbers, ours.Select(ComponentRegistry.IndexOf));
        Assert.Equal(numbers[^1], ComponentRegistry.IndexOf<Velocity>());
        Assert.Throws<InvalidOperationException>(() => ComponentRegistry.IndexOf<string>());
    }

    /// <summary>A component without fields would pass for a tag, which takes no room, and be written over its neighbours.</summary>
    [Fact]
    public void A_component_with_a_size_but_without_fields_is_refused()
    {
        // Built at run time, so that the faulty type stays out of the test assembly, which the
        // other tests register as a whole.
        var assembly = AssemblyBuilder.DefineDynamicAssembly(new("sized"), AssemblyBuilderAccess.RunAndCollect);
        const TypeAttributes Struct = TypeAttributes.Public | TypeAttributes.Sealed | TypeAttributes.SequentialLayout;
        // The explicit size of 16 bytes without a single field is what sets it apart from a true
        // tag such as Marked, whose size is 0.
        var hollow = assembly.DefineDynamicModule("sized").DefineType("Hollow", Struct, typeof(ValueType), PackingSize.Size1, 16);
        hollow.AddInterfaceImplementation(typeof(IEntityComponent));
        hollow.CreateType();
        var count = ComponentRegistry.Count;
        Assert.Contains("Hollow has a size", Assert.Throws<InvalidOperationException>(() => ComponentRegistry.Register(assembly)).Message);
        // A refusal must leave the registry as it was, with no half-registered type.
        Assert.Equal(count, ComponentRegistry.Count);
    }

    [Fact]
    public void The_registry_knows_sizes_and_buffers()
    {
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        Assert.Equal((12, false), Describe<Velocity>());
        Assert.Equal((0, false), Describe<Marked>());
        Assert.Equal((8, true), Describe<Item>());

        static (int, bool) Describe<T>()
        {
            var index = ComponentRegistry.IndexOf<T>();
            return (ComponentRegistry.SizeOf(index), ComponentRegistry.IsBuffer(index));
        }
    }
}
