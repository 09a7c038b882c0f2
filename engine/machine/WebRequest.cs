using System.Text;
using Engine.Objects;

namespace Engine.Machine;

/// <summary>
/// One request to a server. The transfer runs beside the frames; the outcome is there from the start of a later frame on.
/// Disposing ends the transfer, and then nothing arrives any more.
/// </summary>
public sealed class WebRequest(string method, string address) : IWaitable, IDisposable
{
    public const int DefaultTimeout = 60;

    /// <summary>A server can't fill the memory with a reply.</summary>
    private const long LargestReply = 64 << 20;

    private static readonly HttpClient Client = new() { MaxResponseContentBufferSize = LargestReply, Timeout = Timeout.InfiniteTimeSpan };

    private readonly CancellationTokenSource _stop = new();
    private bool _sent;
    private bool _disposed;

    public Dictionary<string, string> Headers { get; } = new(StringComparer.OrdinalIgnoreCase);
    public byte[]? Body { get; set; }

    /// <summary>Seconds for the whole transfer.</summary>
    public int TimeoutSeconds { get; set; } = DefaultTimeout;

    public bool IsDone { get; private set; }

    /// <summary>The HTTP status of the reply; 0 until it has come.</summary>
    public int StatusCode { get; private set; }

    /// <summary>No reply came: no connection, a broken one, or none in time.</summary>
    public bool HasNetworkError { get; private set; }

    /// <summary>The server replied that the request failed, or sent it from one address to the next without end.</summary>
    public bool HasHttpError => StatusCode >= 300;

    public string Error { get; private set; } = "";
    public byte[] Reply { get; private set; } = [];
    public string Text => Encoding.UTF8.GetString(Reply);

    public void Send()
    {
        ObjectDisposedException.ThrowIf(_disposed, this);
        if (_sent)
            throw new InvalidOperationException("A request is sent only once.");
        _sent = true;
        _stop.CancelAfter(TimeSpan.FromSeconds(TimeoutSeconds));
        // Not even the beginning of the transfer may run on the main thread, since it looks up the address.
        Task.Run(Transfer);
    }

    public void Dispose()
    {
        _disposed = true;
        _stop.Cancel();
    }

    private async Task Transfer()
    {
        var status = 0;
        var reply = Array.Empty<byte>();
        var error = "";
        try
        {
            using var request = new HttpRequestMessage(new HttpMethod(method), address);
            if (Body != null)
                request.Content = new ByteArrayContent(Body);
            foreach (var (name, value) in Headers)
            {
                if (!request.Headers.TryAddWithoutValidation(name, value))
                    request.Content?.Headers.TryAddWithoutValidation(name, value);
            }
            using var response = await Client.SendAsync(request, _stop.Token).ConfigureAwait(false);
            reply = await response.Content.ReadAsByteArrayAsync(_stop.Token).ConfigureAwait(false);
            status = (int)response.StatusCode;
            if (!response.IsSuccessStatusCode)
                error = $"HTTP {status} {response.ReasonPhrase}";
        }
        catch (OperationCanceledException)
        {
            error = $"no reply within {TimeoutSeconds} s";
        }
        // Whatever it is, an address without http included, somebody waits for the end of this request.
        catch (Exception exception)
        {
            error = exception.Message;
        }
        FrameLoop.Post(() =>
        {
            if (_disposed)
                return;
            StatusCode = status;
            Reply = reply;
            Error = error;
            HasNetworkError = status == 0;
            IsDone = true;
        });
    }
}
