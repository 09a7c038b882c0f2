namespace Engine.Objects;

/// <summary>
/// The behaviours that override one of the frame's moments, by their order and then as they were enabled. One that is enabled
/// during a pass waits for the next; one that is disabled or destroyed is skipped at once and leaves the list in the next pass.
/// </summary>
internal sealed class MomentList(Moments moment)
{
    private readonly List<Behaviour> _added = [];
    private Behaviour[] _items = new Behaviour[64];
    private int _count;

    public void Add(Behaviour behaviour)
    {
        if ((behaviour.ListedMoments & moment) != 0)
            return;
        behaviour.ListedMoments |= moment;
        _added.Add(behaviour);
    }

    public void Run()
    {
        TakeAdded();
        var (items, kept) = (_items, 0);
        for (var i = 0; i < _count; i++)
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
            // One that was switched off before its start, and on again in this pass, is still to be started.
            if ((behaviour.ListedMoments & Moments.Started) == 0)
                behaviour.RunMoment(moment);
        }
        Array.Clear(items, kept, _count - kept);
        _count = kept;
    }

    private void TakeAdded()
    {
        if (_count + _added.Count > _items.Length)
            Array.Resize(ref _items, Math.Max(_count + _added.Count, _items.Length * 2));
        foreach (var behaviour in _added)
        {
            var place = _count++;
            for (; place > 0 && _items[place - 1].FrameOrder > behaviour.FrameOrder; place--)
                _items[place] = _items[place - 1];
            _items[place] = behaviour;
        }
        _added.Clear();
    }
}
