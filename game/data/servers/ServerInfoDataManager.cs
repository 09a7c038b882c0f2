using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Game.Data;

/// <summary>A server that the player can choose.</summary>
[Authored]
public class ServerInfo : IDataElement<int>
{
    public int Id;
    public string Name = "";
    public bool IsRecommend;
    public string Uri = "";

    public int Key => Id;
}

public class ServerInfoAsset : ScriptableAsset
{
    public List<ServerInfo> ServerInfos = [];
}

/// <summary>Manages the list of servers, which is loaded in the background.</summary>
public class ServerInfoDataManager : DataManager<int, ServerInfo>
{
    public const string Path = "ServerInfoAsset";

    private readonly List<Action> DataTableLoadCompletedEvent = [];
    private bool m_IsLoadOver;

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        var request = ResManager.Instance.GetResAsync<ServerInfoAsset>(Path);
        request.On(_ => Store(request.GetResult()));
    }

    /// <summary>The first recommended server.</summary>
    public ServerInfo? GetRecommendServer() => Find(new Recommended());

    /// <summary>Calls the listener when the list is loaded, or at once if it already is.</summary>
    public void DataTableLoadCompleted(Action? listener)
    {
        if (listener == null)
            return;
        if (m_IsLoadOver)
            listener();
        else
            DataTableLoadCompletedEvent.Add(listener);
    }

    /// <summary>Stores the loaded list. Without an asset there are no servers.</summary>
    private void Store(ServerInfoAsset? asset)
    {
        foreach (var server in asset?.ServerInfos ?? [])
            Update(server, false);
        m_IsLoadOver = true;
        foreach (var listener in DataTableLoadCompletedEvent.ToArray())
            listener();
        DataTableLoadCompletedEvent.Clear();
    }

    private sealed class Recommended : IDataFilter<ServerInfo>
    {
        public bool Pass(ServerInfo data) => data.IsRecommend;
    }
}
