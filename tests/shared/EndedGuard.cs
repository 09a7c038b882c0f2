using System.Collections;
using System.Reflection;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Xunit.v3;

[assembly: AssemblyFixture(typeof(Tests.Shared.EndedGuard))]

namespace Tests.Shared;

/// <summary>
/// Fails every test that, once its class is disposed, leaves a node, a component or an object that has ended within reach of the
/// framework's or the game's statics: as an instance, a listener, or something that is still ticked.
/// </summary>
public sealed class EndedGuard : INotifyTestLifecycle
{
    private const BindingFlags Declared = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly FieldInfo[] Statics =
    [
        .. from name in Assembly.GetExecutingAssembly().GetReferencedAssemblies()
           where IsOurs(name)
           from type in Assembly.Load(name).GetTypes()
           where !type.ContainsGenericParameters
           from field in type.GetFields(Declared | BindingFlags.Static)
           where !field.IsLiteral && CanLead(field)
           select field,
    ];

    private readonly Dictionary<Type, FieldInfo[]> _fields = [];
    private readonly HashSet<object> _seen = new(ReferenceEqualityComparer.Instance);

    /// <summary>The objects that were already reported. Only the first test that leaves one fails.</summary>
    private readonly HashSet<object> _told = new(ReferenceEqualityComparer.Instance);

    public void OnTestStarting(IXunitTest test) { }

    public void OnTestFinished(IXunitTest test)
    {
        var left = Find();
        if (left.Count == 0)
            return;
        // Objects let go of things at the end of their last frame.
        FrameLoop.Run();
        left = Find();
        _told.UnionWith(left.Keys);
        // A test that has failed has often skipped its clean-up: its own message is the one to read.
        if (TestContext.Current.TestState?.Result != TestResult.Failed)
            Assert.True(left.Count == 0, $"What has ended is still held: {string.Join(", ", left.Values)}.");
    }

    private static bool IsOurs(AssemblyName assembly) => assembly.Name is "Framework" or "Game";

    private static bool CanLead(FieldInfo field) =>
        field.FieldType is { IsPrimitive: false, IsPointer: false, IsEnum: false, IsByRefLike: false };

    private static bool HasEnded(object thing) => thing switch
    {
        ILoadable loadable => LoadableHelper.IsUnloaded(loadable),
        EngineObject engineObject => engineObject.IsDestroyed,
        IComponent component => component.Context == null,
        _ => false,
    };

    /// <summary>The path to a field. The field behind a property has the property's name.</summary>
    private static string Name(string path, FieldInfo field) => $"{path}.{field.Name.Replace("k__BackingField", "").Trim('<', '>')}";

    /// <summary>The ended objects that are still held, with a description of the path to each.</summary>
    private Dictionary<object, string> Find()
    {
        _seen.Clear();
        var left = new Dictionary<object, string>(ReferenceEqualityComparer.Instance);
        foreach (var field in Statics)
            Look(field.GetValue(null), Name(field.DeclaringType!.Name, field), left);
        return left;
    }

    private void Look(object? thing, string path, Dictionary<object, string> left)
    {
        if (thing is null or string or MemberInfo || !_seen.Add(thing))
            return;
        switch (thing)
        {
            case IComponent or EngineObject:
                if (HasEnded(thing) && !_told.Contains(thing))
                    left.Add(thing, $"{thing.GetType().Name} by {path}");
                return;
            // An agent checks by itself whether its object still exists.
            case IAssetAgent:
                return;
            case Delegate function:
                foreach (var call in function.GetInvocationList())
                    Look(call.Target, path, left);
                return;
            case IEnumerable items when thing is Array || thing.GetType().Namespace == typeof(List<>).Namespace:
                foreach (var item in items)
                    Look(item, path, left);
                return;
        }
        foreach (var field in FieldsOf(thing.GetType()))
            Look(field.GetValue(thing), Name(path, field), left);
    }

    /// <summary>The fields to follow. Types of other libraries have none, except for the entries of dictionaries.</summary>
    private FieldInfo[] FieldsOf(Type type)
    {
        if (_fields.TryGetValue(type, out var fields))
            return fields;
        fields = IsOurs(type.Assembly.GetName()) || type.Name.StartsWith("KeyValuePair", StringComparison.Ordinal)
            ? [.. type.GetFields(Declared | BindingFlags.Instance).Where(CanLead)
                .Concat(type.BaseType == null ? [] : FieldsOf(type.BaseType))]
            : [];
        return _fields[type] = fields;
    }
}
