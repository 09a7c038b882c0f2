using Engine.Memory;
using Framework.Ui;

namespace Game.Modes;

/// <summary>Something over a building, as a list of the screen has it. Two are the same where they belong to the same building.</summary>
public class ShowMoutData<TData, TView> : IEquatable<ShowMoutData<TData, TView>> where TData : unmanaged
{
    public MountData<TData> UIData;
    public TView View = default!;

    public bool Equals(ShowMoutData<TData, TView>? other) => other != null && other.UIData.Index == UIData.Index;

    public override bool Equals(object? other) => Equals(other as ShowMoutData<TData, TView>);

    public override int GetHashCode() => UIData.Index;
}

/// <summary>Hands what is shown over buildings to a list of the screen.</summary>
public class DataContextUpdate<TData, TView> where TData : unmanaged
{
    private const int Capacity = 8;

    public IUiUnChanegdList List = null!;

    public TView View = default!;

    /// <summary>The same list in each update, and for each building the same record as long as it has one.</summary>
    public List<ShowMoutData<TData, TView>> Datas { get; } = new(Capacity);

    public void SetContext(IUiUnChanegdList list, TView view)
    {
        List = list;
        View = view;
    }

    public void Update(UnmanagedBuffer<MountData<TData>> buffer)
    {
        var shown = buffer.AsSpan();
        if (shown.IsEmpty && Datas.Count == 0)
            return;
        for (var i = 0; i < shown.Length; i++)
            Take(i, shown[i]);
        Datas.RemoveRange(shown.Length, Datas.Count - shown.Length);
        // A list that merges its records would compare this one with itself.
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

    /// <summary>Puts what is shown over a building into its place in the list.</summary>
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
