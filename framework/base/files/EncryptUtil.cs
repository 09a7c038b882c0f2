using System.Security.Cryptography;
using System.Text;

namespace Framework.Base;

/// <summary>Digests that name texts and files. They protect nothing.</summary>
public static class EncryptUtil
{
    public static string? Md5(string? text) =>
        string.IsNullOrEmpty(text) ? null : Convert.ToHexString(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    /// <summary>The MD5 of a file; null if it is missing or can't be read.</summary>
    public static string? GetFileMD5(string? path)
    {
        if (string.IsNullOrEmpty(path) || !File.Exists(path))
            return null;
        try
        {
            using var file = File.OpenRead(path);
            return Convert.ToHexString(MD5.HashData(file));
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }
}
