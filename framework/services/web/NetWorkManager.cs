/*
 * Sends request messages through HTTP sessions kept by server address: the Send overloads without
 * a session look one up, in m_MainSession or m_Dic, and hand it to the overload that posts.
 */
using Framework.Base;

namespace Framework.Services;

/// <summary>Keeps one session for each server.</summary>
public class NetWorkManager : LoadableComponent, IDestroyable
{
    private readonly Dictionary<string, HTTPSession> m_Dic = [];
    private HTTPSession? m_MainSession;

    public HTTPSession? GetOrCreateSession(string? address)
    {
        if (string.IsNullOrEmpty(address))
            return null;
        // A session is made when its address is first asked for and entered at once, so later
        // calls with exactly the same text share it.
        if (!m_Dic.TryGetValue(address, out var session))
            m_Dic.Add(address, session = new(address, HTTPSession.DefaultTimeout));
        return session;
    }

    public void SetMainSession(string? address) => m_MainSession = GetOrCreateSession(address);

    public void SetMainSession(HTTPSession? session) => m_MainSession = session;

    public HTTPSession? GetMainSession() => m_MainSession;

    public void Send<T>(RequestMsg request, Action<T>? callback) where T : ResponseMsg, new() => Send(m_MainSession, request, callback);

    public void Send<T>(string? address, RequestMsg request, Action<T>? callback) where T : ResponseMsg, new() =>
        Send(GetOrCreateSession(address), request, callback);

    public void Send<T>(HTTPSession? session, RequestMsg request, Action<T>? callback) where T : ResponseMsg, new()
    {
        // Without a session the callback still runs, within this call and with an error reply, so
        // the caller gets an answer.
        if (session != null)
            session.SendPost(request, callback);
        else
            callback?.Invoke(new() { HasError = true, Code = ResponseMsg.NotFound });
    }

    public void Destroy()
    {
        m_Dic.Clear();
        m_MainSession = null;
    }
}
