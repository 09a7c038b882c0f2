using System.Globalization;
using System.Reflection;
using Engine.Content;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>An event that a control raises. Content may name listeners too; a copied control has those, and no others.</summary>
[Authored]
public sealed class UiEvent<T>
{
    private readonly List<AuthoredCall> _calls = [];
    private Action<T>? _listeners;

    public void Add(Action<T> listener) => _listeners += listener;

    public void Remove(Action<T> listener) => _listeners -= listener;

    /// <summary>Adds a call of a component's public method, whose one parameter, if any, takes the argument.</summary>
    public void Add(Component target, string method, string argument = "") => _calls.Add(new(target, method, argument));

    public void Invoke(T value)
    {
        foreach (var call in _calls)
            call.Run(value);
        foreach (var listener in Delegate.EnumerateInvocationList(_listeners))
        {
            try { listener(value); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }
}

/// <summary>A call that content has put into an event.</summary>
[Authored]
internal sealed class AuthoredCall
{
    private readonly Component _target = null!;
    private readonly string _method = "";
    private readonly string _argument = "";

    private AuthoredCall() { }

    public AuthoredCall(Component target, string method, string argument)
    {
        _target = target;
        _method = method;
        _argument = argument;
        if (Find() is not { } found || found.GetParameters().Length > 1)
            throw new FormatException($"{target.GetType().Name} has no public method '{method}' with at most one parameter.");
    }

    /// <summary>A method with a parameter gets the authored argument, or else the event's value.</summary>
    public void Run(object? value)
    {
        if (Lifetime.IsMissing(_target))
            return;
        var method = Find()!;
        try
        {
            object?[] arguments = method.GetParameters() is [var parameter]
                ? [_argument.Length > 0 ? Convert.ChangeType(_argument, parameter.ParameterType, CultureInfo.InvariantCulture) : value]
                : [];
            method.Invoke(_target, arguments);
        }
        catch (Exception exception) { ConsoleLog.Exception(exception); }
    }

    private MethodInfo? Find() => _target.GetType().GetMethod(_method, BindingFlags.Instance | BindingFlags.Public);
}
