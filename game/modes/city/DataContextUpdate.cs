using Engine.Memory;
using Framework.Ui;

namespace Game.Modes;

/// <summary>Something over a building, as a list of the screen has it.</summary>
public class ShowMoutData<TData, TView> where TData : unmanaged
{
    public MountData<TData> UIData;
    public TView View = default!;
}

/// <summary>Hands what is shown over buildings to a list of the screen.</summary>
public class DataContextUpdate<TData, TView> where TData : unmanaged
{
    private const int Capacity = 8;

    public IUiList List = null!;

    public TView View = default!;

    /// <summary>The same list in each update.</summary>
    public List<ShowMoutData<TData, TView>> Datas { get; } = new(Capacity);

    public void SetContext(IUiList list, TView view)
    {
        List = list;
        View = view;
    }

    public void Update(UnmanagedBuffer<MountData<TData>> buffer)
    {
        Datas.Clear();
        foreach (var data in buffer.AsSpan())
            Datas.Add(new() { UIData = data, View = View });
        // A list that merges its records would compare this one with itself.
        List.Datacontext ??= new List<ShowMoutData<TData, TView>>(Capacity);
        List.Datacontext = Datas;
    }
}
