using System.Runtime.InteropServices;

namespace Engine.Objects;

/// <summary>
/// The behaviours that override one of the frame's moments, by their order and then as they were enabled. One that is enabled
/// during a pass waits for the next; one that is disabled or destroyed is skipped at once and leaves the list in the next pass.
/// </summary>
internal sealed class MomentList(Moments moment)
{
    private readonly List<Behaviour> _added = [];
    private readonly SortedList<int, List<Behaviour>> _byOrder = [];

    public void Add(Behaviour behaviour)
    {
        if ((behaviour.ListedMoments & moment) != 0)
            return;
        behaviour.ListedMoments |= moment;
        _added.Add(behaviour);
    }

    public void Run()
    {
        foreach (var behaviour in _added)
        {
            if (!_byOrder.TryGetValue(behaviour.FrameOrder, out var equals))
                _byOrder.Add(behaviour.FrameOrder, equals = []);
            equals.Add(behaviour);
        }
        _added.Clear();
        for (var i = 0; i < _byOrder.Count; i++)
            Run(_byOrder.GetValueAtIndex(i));
    }

    private void Run(List<Behaviour> behaviours)
    {
        var items = CollectionsMarshal.AsSpan(behaviours);
        var kept = 0;
        for (var i = 0; i < items.Length; i++)
        {
            var behaviour = items[i];
            if (!behaviour.IsLive || behaviour.IsDestroyed)
            {
                behaviour.ListedMoments &= ~moment;
                continue;
            }
            if (kept != i)
                items[kept] = behaviour;
            kept++;
            // A behaviour that was switched off before its start, and on again in this pass, is still to be started.
            if ((behaviour.ListedMoments & Moments.Started) == 0)
                behaviour.RunMoment(moment);
        }
        behaviours.RemoveRange(kept, items.Length - kept);
    }
}
