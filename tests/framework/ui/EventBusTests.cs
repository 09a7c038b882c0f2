/*
 * Checks the broadcaster behind UIEventSystemExtend, which keeps listeners by string key: who
 * hears a broadcast, and which calls are refused. The listeners are static state that outlasts a
 * test, so the tests use different keys and take their listeners off at the end. What is heard
 * goes into one local string, so the order of calls is checked as well.
 */
using Orvek.UIControls;

namespace Framework.Tests.Ui;

public sealed class EventBusTests
{
    [Fact]
    public void Listeners_come_and_go_during_a_broadcast()
    {
        var told = "";
        CallBack<int> late = n => told += $"late{n} ";
        CallBack<int> first = null!;
        first = n =>
        {
            told += $"first{n} ";
            UIEventSystemExtend.RemoveListener("bus", first);
            UIEventSystemExtend.AddListener("bus", late);
        };
        UIEventSystemExtend.AddListener("bus", first);
        UIEventSystemExtend.AddListener("bus", late);
        UIEventSystemExtend.Broadcast("bus", 1);
        UIEventSystemExtend.Broadcast("bus", 2);
        // While 1 is broadcast, first leaves and late joins a second time, yet the set that was
        // there at the start, first and late, is called once. The broadcast of 2 then finds late
        // twice.
        Assert.Equal("first1 late1 late2 late2 ", told);

        Refuse("尝试为事件bus添加不同的委托类型", () => UIEventSystemExtend.AddListener("bus", () => { }));
        Refuse("尝试为Item:bus添加不同的委托类型", () => UIEventSystemExtend.OnListenerAdding<int, int>("bus", (_, _) => { }));
        Refuse("广播错误：事件bus对应委托具有不同的类型", () => UIEventSystemExtend.Broadcast("bus", "text"));
        Refuse("移出监听错误：尝试为事件bus移除不同类型的委托", () => UIEventSystemExtend.RemoveListener("bus", () => { }));
        UIEventSystemExtend.RemoveListener("bus", late);
        // Each removal takes away one of the two entries of late. After this one the key is gone,
        // so a broadcast of another type passes unheard.
        UIEventSystemExtend.RemoveListener("bus", late);
        UIEventSystemExtend.Broadcast("bus", "nobody");
        Refuse("移出监听错误：事件bus不存在", () => UIEventSystemExtend.RemoveListener("bus", late));

        static void Refuse(string message, Action action) => Assert.StartsWith(message, Assert.ThrowsAny<Exception>(action).Message);
    }

    [Fact]
    public void A_pair_reaches_both_kinds_of_listeners()
    {
        var told = "";
        CallBack<string, int> pair = (key, data) => told += key + data;
        ExtendCallBack<string, int> item = (key, data) => told += $"[{key}]{data}";
        UIEventSystemExtend.AddListener("pair", pair);
        UIEventSystemExtend.OnListenerAdding("item", item);
        UIEventSystemExtend.Broadcast("pair", "a", 1);
        UIEventSystemExtend.Broadcast("item", "b", 2);
        UIEventSystemExtend.RemoveListener("pair", pair);
        UIEventSystemExtend.OnListenerRemoving("item", item);
        Assert.Equal("a1[b]2", told);
    }
}
