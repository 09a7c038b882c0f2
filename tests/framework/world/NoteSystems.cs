/*
 * Supplies systems that write down when they are created, updated and destroyed, along with the
 * wrappers that bring them into a world. Their lines all end up in the static list of Notes, and a
 * test reads them as one text to check which systems ran and in what order. Note is the base of
 * the two managed systems, while NativeNote is a struct and writes by itself.
 */
using Engine.Content;
using Engine.Entities;
using Engine.Objects;
using Framework.World;

namespace Framework.Tests.World;

/// <summary>What the systems below have done since the last look.</summary>
public static class Notes
{
    /// <summary>
    /// Shared by all systems and worlds in the process and without a lock, so tests that use it
    /// must not run side by side.
    /// </summary>
    private static readonly List<string> Lines = [];

    public static void Write(string line) => Lines.Add(line);

    /// <summary>
    /// Reading also empties the list, so the next text holds only what came after. Without lines it
    /// is empty.
    /// </summary>
    public static string Read()
    {
        var text = string.Join(" ", Lines);
        Lines.Clear();
        return text;
    }
}

public class FirstNoteWrapper : CombatSystemWrapper<FirstNote>, ISingletonArchetypeBuilder
{
    /// <summary>
    /// FirstNote sets this component on the singleton when it is created, so the archetype has to
    /// contain it.
    /// </summary>
    public void BuildArchetype(List<ComponentType> types) => types.Attach<EntityLevel>();
}

public class LastNoteWrapper : CombatSystemWrapper<LastNote>;

public class NativeNoteWrapper : UnmanagedCombatSystemWrapper<NativeNote>;

/// <summary>A wrapper that makes no system.</summary>
public class EmptyNoteWrapper : CombatSystemWrapper
{
    public override CombatSystem? Create() => null;
}

/// <summary>A wrapper whose system is only for maps that are played.</summary>
public class PlayedNoteWrapper : CombatSystemWrapper<LastNote>, ICombatRuntimeTypeFilter, ISingletonArchetypeBuilder
{
    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    /// <summary>
    /// No system here sets EntityTarget, so its presence on the singleton comes from this wrapper.
    /// </summary>
    public void BuildArchetype(List<ComponentType> types) => types.Attach<EntityTarget>();
}

/// <summary>Notes its moments, and does in its update what a test asks for instead.</summary>
public abstract class Note(string name) : CombatSystem
{
    /// <summary>
    /// Runs after the tick is noted, in each update until it is replaced or set to null.
    /// </summary>
    public Action? Doing { get; set; }

    protected void Write(string moment) => Notes.Write($"{moment}-{name}");

    protected override void OnCreate() => Write("create");

    protected override void OnUpdate()
    {
        Write("tick");
        Doing?.Invoke();
    }

    protected override void OnDestroy() => Write("destroy");
}

public class FirstNote() : Note("first"), IRenderUpdate
{
    protected override void OnCreate()
    {
        // Notes whether LastNote can be found this early: its name, or nothing after the dash.
        // This line comes before "create-first", which the base writes.
        Notes.Write($"first-finds-{World.GetEcsSystem<LastNote>()?.GetType().Name}");
        State.SetSingleton(new EntityLevel(1));
        base.OnCreate();
    }

    public void RenderUpdate() => Write("render");
}

public class LastNote() : Note("last"), IInputUpdate
{
    public void InputUpdate() => Write("input");
}

public struct NativeNote : IUnmanagedSystem
{
    private int _ticks;

    public readonly void OnCreate(ref SystemState state) => Notes.Write("create-native");

    /// <summary>
    /// Only the first update writes "tick-native". If the struct's state weren't kept between
    /// updates, "tick-native-again" would never appear.
    /// </summary>
    public void OnUpdate(ref SystemState state) => Notes.Write(_ticks++ == 0 ? "tick-native" : "tick-native-again");

    public readonly void OnDestroy(ref SystemState state) => Notes.Write("destroy-native");
}

/// <summary>Finds the assets of content that names none.</summary>
public sealed class NoAssets : IAssetResolver
{
    /// <summary>
    /// The text of the reference itself serves as its guid, and nothing is looked up.
    /// </summary>
    public string FindGuid(AuthoredValue reference) => reference.AsText();

    public EngineObject? Find(AuthoredValue reference, Type type) => null;
}
