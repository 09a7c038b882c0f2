using Framework.Base;

namespace Framework.World;

/// <summary>What a kind of entity is made of.</summary>
public class EntityData : SerializedIdentityData;

public class EntityDataAsset : ConfigAsset<EntityData>;

public class EntityDataAssetReference(string guid = "") : ConfigAssetReference<EntityDataAsset>(guid);
