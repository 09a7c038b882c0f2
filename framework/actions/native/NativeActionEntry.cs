using System.Collections.Concurrent;
using Engine.Jobs;
using Engine.Memory;
using Framework.World;

namespace Framework.Actions;

/// <summary>The function that calls all actions with this type of body.</summary>
public static unsafe class NativeActionEntry<T> where T : unmanaged, INativeAction
{
    public static readonly nint Function = NativeActionHelper.Register<T>(Invoke);

    /// <param name="action">The first slot of the action.</param>
    /// <param name="slots">The number of slots, including the actions inside it.</param>
    /// <param name="authored">The authored action, which has the start time.</param>
    /// <param name="duration">The duration in seconds.</param>
    /// <param name="tick">The tick rate of the world.</param>
    public static void WriteHeader(NativeAction* action, int slots, IAction authored, float duration, CombatTick tick)
    {
        var begin = tick.Convert2Frame(authored.Time);
        var end = tick.Convert2Frame(authored.Time + duration);
        if (begin < 0 || end < begin || end >= ushort.MaxValue)
        {
            throw new ArgumentException($"An action can't last from {authored.Time} s to {authored.Time + duration} s: "
                + $"the clock goes from 0 to {ushort.MaxValue / tick.Rate} s.");
        }
        action->Header.Begin = begin;
        action->Header.End = end;
        action->Header.NodeMemory = (byte)slots;
        action->Header.Invoke = Function;
    }

    private static NativeActionNodeReturn Invoke(
        NativeAction* action, NativeTrackRuntime* track, NativeActionEx* context, NativeActionUpdateIntent intent) =>
        action->Body<T>()->Execute(new(action, track, context, intent));
}

public static unsafe class NativeActionHelper
{
    private static readonly ConcurrentDictionary<nint, string> Names = [];

    /// <summary>The name of an action for the log.</summary>
    public static string GetName(in NativeAction action) => Names.GetValueOrDefault(action.Header.Invoke, "an unknown action");

    /// <summary>Compiles an action, appends it to a list and returns the number of its slots.</summary>
    public static int Append(
        UnmanagedList<NativeAction> actions, INativeActionWrapper action, CombatTick tick, CombatRuntimeType runtimeType)
    {
        var room = stackalloc NativeAction[byte.MaxValue];
        new Span<NativeAction>(room, byte.MaxValue).Clear();
        action.CreateNative(room, new(tick, runtimeType, room + byte.MaxValue));
        for (var i = 0; i < room->Header.NodeMemory; i++)
            actions.Add(room + i);
        return room->Header.NodeMemory;
    }

    /// <summary>Compiles the actions inside another one, one after another.</summary>
    /// <returns>How many slots they take, and how many they are.</returns>
    public static (int Slots, int Count) CreateAll(
        IEnumerable<IAction>? actions, NativeAction* first, in NativeActionCreateEssential essential, bool alsoDisabled = false)
    {
        var slots = 0;
        var count = 0;
        foreach (var action in actions ?? [])
        {
            if (!action.Enabled && !alsoDisabled)
                continue;
            essential.CheckRoom(first + slots, 1);
            ToNative(action).CreateNative(first + slots, essential);
            slots += first[slots].Header.NodeMemory;
            count++;
        }
        return (slots, count);
    }

    internal static INativeActionWrapper ToNative(IAction action) =>
        action as INativeActionWrapper ?? throw new InvalidCastException($"{action.GetType().Name} can't run in a routine of a world.");

    internal static nint Register<T>(NativeActionInvoke function)
    {
        var pointer = StaticFunction.GetPointer(function);
        Names[pointer] = typeof(T).IsGenericType ? $"{typeof(T).Name} of {typeof(T).GenericTypeArguments[0].Name}" : typeof(T).Name;
        return pointer;
    }
}
