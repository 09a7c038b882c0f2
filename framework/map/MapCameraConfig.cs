using Engine.Maths;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>The settings for the camera of a map. Times are in seconds, offsets in units of the interface.</summary>
public class MapCameraConfigWrapper : ConfigurableComponentWrapper<MapCameraConfig>, ICombatRuntimeTypeFilter
{
    public float startFarDistance;
    public float initFarDistance = 1;
    public float startAnimTime;
    public EaseAlgorithm easeType;
    public float VictoryAnimTime = 2;
    public float FailedAnimTime = 2;
    public float resetTime;
    public EaseAlgorithm resetEaseType;
    public float waitTime = 0.1f;
    public float displayTime = 0.4f;
    public float stopTime = 1;
    public float uiOffsetYStart = 150;
    public float uiOffsetYEnd;
    public float characterInfoShowTime = 0.5f;
    public float endFarDistance;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;
}

/// <summary>Holds the settings for the camera of a map, where screens find them.</summary>
public class MapCameraConfig : ConfigurableComponent<MapCameraConfigWrapper>;
