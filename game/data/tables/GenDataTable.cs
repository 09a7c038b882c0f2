using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Game.Data;

/// <summary>A row of a table.</summary>
public abstract class GenDataTableEntityBase : IDataElement<int>
{
    public abstract int Key { get; }
}

/// <summary>A table with its rows by key. It is loaded with its node and doesn't change afterwards.</summary>
public abstract class GenDataTableDBModelBase<TData> : DataManager<int, TData>, IConfigurableComponent where TData : GenDataTableEntityBase
{
    /// <summary>The address of the table.</summary>
    public abstract string DataTableName { get; }

    /// <summary>Null where there is no such row.</summary>
    public TData? GetData(int key) => this[key];

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        ResManager.Instance.GetResAsync<TextAsset>(DataTableName).Then(request =>
        {
            if (request.GetResult() is not { } asset)
                return;
            using var stream = new M_MemoryStream(asset.Bytes);
            LoadList(stream);
        }).Join(group);
    }

    public void LoadList(M_MemoryStream stream)
    {
        var count = stream.ReadInt();
        stream.ReadInt();
        // A damaged count can't ask for more rows than there are bytes.
        for (var row = 0; row < count && stream.Position < stream.Length; row++)
            Update(ReadRow(stream), false);
    }

    protected abstract TData ReadRow(M_MemoryStream stream);
}
