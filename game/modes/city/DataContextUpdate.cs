using Engine.Memory;
using Framework.Ui;

namespace Game.Modes;

/// <summary>An element over a building, as an entry of a list on the screen. Entries of the same building are equal.</summary>
public class ShowMoutData<TData, TView> : IEquatable<ShowMoutData<TData, TView>> where TData : unmanaged
{
    public MountData<TData> UIData;
    public TView View = default!;

    public bool Equals(ShowMoutData<TData, TView>? other) => other != null && other.UIData.Index == UIData.Index;

    public override bool Equals(object? other) => Equals(other as ShowMoutData<TData, TView>);

    public override int GetHashCode() => UIData.Index;
}

/// <summary>Passes the elements over buildings on to a list on the screen.</summary>
public class DataContextUpdate<TData, TView> where TData : unmanaged
{
    private const int Capacity = 8;

    public IUiUnChanegdList List = null!;

    public TView View = default!;

    /// <summary>The entries. The list stays the same object, and so does the entry of each building.</summary>
    public List<ShowMoutData<TData, TView>> Datas { get; } = new(Capacity);

    public void SetContext(IUiUnChanegdList list, TView view)
    {
        List = list;
        View = view;
    }

    public void Update(UnmanagedBuffer<MountData<TData>> buffer)
    {
        var shown = buffer.AsSpan();
        if (shown.IsEmpty && Datas.Count == 0 && List.Datacontext != null)
            return;
        for (var i = 0; i < shown.Length; i++)
            Take(i, shown[i]);
        Datas.RemoveRange(shown.Length, Datas.Count - shown.Length);
        // The list needs an object of its own at first. If it merges its records, it would otherwise compare these with themselves.
        List.Datacontext ??= new List<ShowMoutData<TData, TView>>(Capacity);
        List.Datacontext = Datas;
    }

    /// <summary>Forgets all buildings: the next city numbers its own alike.</summary>
    public void Clear()
    {
        Datas.Clear();
        if (List.Datacontext != null)
            List.Datacontext = Datas;
    }

    /// <summary>Moves the entry of a building to its place in the list, or adds it there.</summary>
    private void Take(int place, in MountData<TData> shown)
    {
        for (var i = place; i < Datas.Count; i++)
        {
            if (Datas[i].UIData.Index != shown.Index)
                continue;
            (Datas[place], Datas[i]) = (Datas[i], Datas[place]);
            Datas[place].UIData = shown;
            return;
        }
        Datas.Insert(place, new() { UIData = shown, View = View });
    }
}
