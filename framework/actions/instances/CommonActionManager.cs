/*
 * Keeps track of the common actions that are running and reuses their instances. CreateInstance
 * takes an instance from the proxy, Run starts it and lists it if there is more to do, and
 * OnUpdate advances the listed ones and recycles those that end. Stop and OnEnd take instances out
 * earlier. Initialize has to come first, since it creates the proxy that the others draw on.
 */
using Framework.Base;

namespace Framework.Actions;

public class CommonActionInstanceFactory<T> : IReuseFactory<T, int, CommonAction> where T : CommonActionInstance, new()
{
    public T Create(int key, CommonAction parameter)
    {
        var instance = new T();
        instance.Initialize(parameter);
        return instance;
    }

    public void Destroy(T role) { }

    /// <summary>
    /// The key of the record that the instance was built for, the same value that CreateInstance
    /// passes to Get.
    /// </summary>
    public int IdentifyKey(T role) => role.Id;
}

/// <summary>
/// Creates instances of common actions, updates them in every frame, and takes them back for reuse when they have ended.
/// </summary>
public class CommonActionManager<T> : IInitializable, IDestroyable where T : CommonActionInstance, new()
{
    private const int FirstId = 1000;

    /// <summary>
    /// Shared by the managers of the same T. A reused instance gets a new number too, which tells
    /// its runs apart.
    /// </summary>
    private static int _instanced = FirstId;

    private readonly List<T> _Running = new(128);
    private IReuseProxy<T, int, CommonAction> _proxy = null!;

    public virtual void Initialize() => _proxy = ReuseProxyCreator.Create<T, int, CommonActionInstanceFactory<T>, CommonAction>();

    public virtual void Destroy() => Instantiation.Delete(_proxy);

    public void OnEnd()
    {
        while (_Running.Count > 0)
            RemoveRunningAt(_Running.Count - 1);
    }

    /// <summary>Creates an instance, which must then be started with <see cref="Run"/>. Without a record the result is null.</summary>
    public T? CreateInstance(CommonAction? data)
    {
        if (data == null)
        {
            Log.Error("common action is null");
            return null;
        }
        var instance = _proxy.Get(data.Key, data)!;
        instance.InstanceId = _instanced++;
        return instance;
    }

    public void RecycleInstance(T? instance)
    {
        if (instance == null)
            Log.Error("Recycle a null instance");
        else
            _proxy.Recycle(instance);
    }

    /// <summary>
    /// An instance that ends at once or throws is recycled before this returns, so the caller can't
    /// count on still having it.
    /// </summary>
    public void Run(T instance, float time, float speed)
    {
        var isRunning = false;
        try { isRunning = instance.Start(time, speed); }
        catch (Exception exception) { Log.Exception(exception); }
        if (isRunning)
            _Running.Add(instance);
        else
            RecycleInstance(instance);
    }

    public void Stop(T? instance)
    {
        if (instance == null)
            Log.Error("Stop a null instance");
        else
            Stop(instance.InstanceId);
    }

    public void Stop(int instanceId)
    {
        var index = _Running.FindIndex(instance => instance.InstanceId == instanceId);
        if (index < 0)
            return;
        _Running[index].Stop();
        RemoveRunningAt(index);
    }

    public void RemoveRunningAt(int index)
    {
        var instance = _Running[index];
        _Running.RemoveAt(index);
        RecycleInstance(instance);
    }

    /// <summary>
    /// Updates all running instances. An action may stop or start others, or itself, so each is looked up again before it is removed.
    /// </summary>
    public void OnUpdate(float delta)
    {
        // Backwards, so that a removal at i doesn't shift those still to come. If B in [A, B, C]
        // stops A, B moves to 0 and is met again, but with a delta above the frame tolerance its
        // Update sees that it has already run and does nothing.
        for (var i = _Running.Count - 1; i >= 0; i--)
        {
            if (i >= _Running.Count)
                continue;
            var instance = _Running[i];
            var id = instance.InstanceId;
            ActionExecuteResult result;
            try
            {
                result = instance.Update(DriverHelper.time, delta);
            }
            catch (Exception exception)
            {
                Log.Exception(exception);
                result = ActionExecuteResult.Failed;
            }
            if (result == ActionExecuteResult.Running)
                continue;
            var index = _Running.IndexOf(instance);
            // The instance may have been recycled and run again within its own update. It is then
            // listed with a new id, say 1001 instead of 1000, and must stay.
            if (index >= 0 && instance.InstanceId == id)
                RemoveRunningAt(index);
        }
    }
}
