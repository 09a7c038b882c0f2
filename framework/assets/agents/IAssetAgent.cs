using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

public enum AssetAgentStatus { None, Loading, Succeed, Failed }

/// <summary>Loads one address and hands out what it holds. Parked agents keep what they have loaded.</summary>
public interface IAssetAgent : IReset, IDestroyable
{
    /// <summary>What requesters get: the asset itself, or an instance of it.</summary>
    EngineObject? Object { get; }

    string Path { get; }

    ResAsync<T> LoadAsync<T>() where T : EngineObject;

    /// <summary>Blocks until the asset is loaded, if the catalog can. The frame stalls for as long.</summary>
    void WaitForCompletion() { }

    /// <summary>Withdraws one waiting request.</summary>
    void Stop(Async async);

    AssetAgentStatus Status { get; }
}

/// <summary>A marker for assets that are never handed back.</summary>
public interface IReservedAsset;
