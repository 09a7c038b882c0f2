/*
 * Posts a RequestMsg to a server and gives the reply to a callback as a ResponseMsg. SendPost
 * gathers URL, body, headers and time limit in an HTTPPacketRequest and starts a routine, in which
 * the agent helper builds the WebRequest, sends it and waits by yielding it. ProcessRespon then
 * has JsonPacker fill a message from the reply's text, or makes one that tells of the failure.
 */
using System.Collections;
using System.Collections.Concurrent;
using Engine.Machine;
using Framework.Base;

namespace Framework.Services;

/// <summary>Posts requests to one server, all with the same headers.</summary>
public class HTTPSession(string uri, int timeOut)
{
    public const int DefaultTimeout = 60;

    private readonly string m_uri = uri;
    private readonly int m_TimeOut = timeOut;
    private readonly EngineWebRequsetAgentHelper m_WebRequestAgentHelper = new();

    /// <summary>Kept for whoever builds a query; posts don't send them.</summary>
    public ConcurrentDictionary<string, string> DefaultRequestParams { get; set; } = [];

    public ConcurrentDictionary<string, string> DefaultRequestHeaders { get; set; } = [];

    public void ClearDefaultParams() => DefaultRequestParams.Clear();

    public void ClearDefaultHeaders() => DefaultRequestHeaders.Clear();

    public static string BuildUrl(string uri, string action, string? query)
    {
        // The query must bring its own question mark: "api", "login" and "?a=1" give
        // "api/login?a=1", and null adds nothing. What doesn't parse as an absolute address is
        // returned unescaped.
        var url = uri + "/" + action + query;
        return Uri.TryCreate(url, UriKind.Absolute, out var parsed) ? parsed.AbsoluteUri : url;
    }

    public void SendPost<T>(RequestMsg request, Action<T>? callback) where T : ResponseMsg, new()
    {
        // Holds the session's own header dictionary, not a copy. It is read when the routine
        // sends, so a header changed before then still counts.
        var prepared = new HTTPPacketRequest(
            BuildUrl(m_uri, request.Action, request.ToParam()), request.ToBufferData(),
            DefaultRequestHeaders, m_TimeOut, IsJsonContentType: true);
        StaticRoutine.StartRoutine(m_WebRequestAgentHelper.SendPost(prepared, callback));
    }
}

/// <summary>A request that is ready to be sent.</summary>
public record HTTPPacketRequest(string Url, byte[]? BufferData, IDictionary<string, string> Headers, int TimeOut, bool IsJsonContentType);

public abstract class HttpAgentHelperBase;

/// <summary>Sends requests and turns replies into messages.</summary>
public class EngineWebRequsetAgentHelper : HttpAgentHelperBase
{
    public IEnumerator SendPost<T>(HTTPPacketRequest prepared, Action<T>? callback) where T : ResponseMsg, new()
    {
        // The using spans the yield, so the request is disposed only after the callback has
        // returned.
        using var request = CreateEngineWebRequest(prepared);
        request.SendWebRequestWithOptions(prepared);
        yield return request;
        ProcessRespon(request, callback);
    }

    public static WebRequest CreateEngineWebRequest(HTTPPacketRequest prepared) =>
        new("POST", prepared.Url) { Body = prepared.BufferData ?? [] };

    /// <summary>Reads a reply. The callback hears of every outcome, a reply that can't be read included.</summary>
    public static void ProcessRespon<T>(WebRequest request, Action<T>? callback) where T : ResponseMsg, new()
    {
        // Stays the result if the request isn't valid: a broken connection and a status of 500
        // both arrive as 404, without HasError.
        var response = new T { Code = ResponseMsg.NotFound };
        if (request.IsValidRequest())
        {
            try
            {
                response = JsonPacker.UnpackToHTTPPacketAck<T>(request.Text);
            }
            catch (Exception exception)
            {
                Log.Exception(exception);
                // Whatever UnPack had filled in before it threw is dropped. Code is the server's
                // own status here, so it can be 200 beside HasError.
                response = new() { HasError = true, ErrorMessage = exception.Message, Code = request.StatusCode };
            }
        }
        callback?.Invoke(response);
    }
}

public static class JsonPacker
{
    public static T UnpackToHTTPPacketAck<T>(string json) where T : ResponseMsg, new()
    {
        // Code isn't set here: it stays 0 unless the message type sets it itself, as in UnPack.
        var response = new T { HasResponse = true };
        response.UnPack(json);
        return response;
    }
}

public static class EngineWebRequestExtension
{
    public static bool IsValidRequest(this WebRequest request) => request is { IsDone: true, HasNetworkError: false, HasHttpError: false };

    public static void SendWebRequestWithOptions(this WebRequest request, HTTPPacketRequest prepared)
    {
        const string ContentType = "Content-Type";
        foreach (var (name, value) in prepared.Headers)
            request.Headers[name] = value;
        // Added after the session's headers and only if absent, so a content type set there wins.
        if (prepared.IsJsonContentType)
            request.Headers.TryAdd(ContentType, "application/json");
        // A limit of 0 or less becomes 60 seconds; 5 stays 5.
        request.TimeoutSeconds = prepared.TimeOut < 1 ? HTTPSession.DefaultTimeout : prepared.TimeOut;
        request.Send();
    }
}
