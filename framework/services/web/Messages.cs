using System.Text;
using Framework.Base;

namespace Framework.Services;

/// <summary>What is asked of a server.</summary>
public abstract class RequestMsg
{
    /// <summary>The request's path below the server's address.</summary>
    public abstract string Action { get; }

    /// <summary>The query, with its question mark.</summary>
    public virtual string? ToParam() => null;

    public virtual IDictionary<string, string>? Header() => null;

    public virtual byte[]? ToBufferData() => null;

    protected static string ConvertToUTF_8(string text) => Encoding.UTF8.GetString(Encoding.Default.GetBytes(text));

    /// <summary>Bodies may hold secrets: only their length is logged.</summary>
    protected static byte[] ToBuffer(string text)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        Log.Info($"A request body of {bytes.Length} bytes");
        return bytes;
    }
}

/// <summary>What a server replied.</summary>
public abstract class ResponseMsg
{
    public const int NotFound = 404;

    public bool HasResponse { get; set; }
    public bool HasError { get; set; }
    public string ErrorMessage { get; set; } = "";
    public int Code { get; set; }

    /// <summary>Takes the reply's text, which may hold anything.</summary>
    public abstract void UnPack(string json);
}
