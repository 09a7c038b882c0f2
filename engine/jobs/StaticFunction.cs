namespace Engine.Jobs;

/// <summary>Makes pointers of static methods. Native records keep them in 8 bytes, and jobs call them as managed functions.</summary>
public static class StaticFunction
{
    public static nint GetPointer(Delegate function)
    {
        // A lambda, even a static one, and a method of an object expect a hidden first argument, which nobody would pass.
        if (!function.Method.IsStatic || !function.HasSingleTarget || function.Target != null)
            throw new ArgumentException($"{function.Method.DeclaringType}.{function.Method.Name} isn't one static method.",
                nameof(function));
        return function.Method.MethodHandle.GetFunctionPointer();
    }
}
