/*
 * Turns a Wave into compressed bytes and back without temporary files. Encode lays the samples out
 * as a 24-bit WAV in memory and pipes it through oggenc, while Decode pipes a recording through
 * oggdec and converts the 16-bit samples it gets back to floats. Both programs must be installed,
 * as Run starts them by name and passes the sound through standard input and output.
 */
using System.Diagnostics;
using System.Text;

namespace Tools.Sounds;

/// <summary>Writes and reads recordings in the form of the game, with the programs of the package vorbis-tools.</summary>
public static class SoundFile
{
    private const int BytesOfSample = 3, HeaderLength = 44;

    public static byte[] Encode(Wave wave, double quality, string title) =>
        Run("oggenc", WriteWav(wave), "-Q", "-q", $"{quality:0.0}",
            "--serial", $"{Units.Seed(title) & 0xffff}", "-t", title, "-o", "-", "-");

    /// <summary>The samples of both channels in turn.</summary>
    public static float[] Decode(byte[] recording)
    {
        var wav = Run("oggdec", recording, "-Q", "-b", "16", "-o", "-", "-");
        // Counts on a header of exactly 44 bytes: 1044 bytes of output give 500 floats.
        var samples = new float[(wav.Length - HeaderLength) / sizeof(short)];
        for (var i = 0; i < samples.Length; i++)
            samples[i] = BitConverter.ToInt16(wav, HeaderLength + sizeof(short) * i) / 32768f;
        return samples;
    }

    private static byte[] Run(string program, byte[] input, params string[] arguments)
    {
        using var process = Process.Start(new ProcessStartInfo(program, arguments)
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        })!;
        // Writing runs beside reading because a pipe holds only a little: a program stuck on its
        // full output would stop taking input, and both sides would wait forever. Disposing the
        // pipe is what tells the program that its input has ended.
        var feeding = Task.Run(() =>
        {
            using var pipe = process.StandardInput.BaseStream;
            pipe.Write(input);
        });
        using var output = new MemoryStream();
        process.StandardOutput.BaseStream.CopyTo(output);
        feeding.Wait();
        process.WaitForExit();
        return process.ExitCode == 0 ? output.ToArray() : throw new InvalidDataException($"{program} ended with {process.ExitCode}");
    }

    private static byte[] WriteWav(Wave wave)
    {
        var channels = wave.Mono ? 1 : 2;
        var length = wave.Length * channels * BytesOfSample;
        using var file = new MemoryStream(HeaderLength + length);
        using var writer = new BinaryWriter(file, Encoding.ASCII);
        writer.Write("RIFF"u8);
        writer.Write(HeaderLength - 8 + length);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)channels);
        writer.Write(Units.Rate);
        writer.Write(Units.Rate * channels * BytesOfSample);
        writer.Write((short)(channels * BytesOfSample));
        writer.Write((short)(8 * BytesOfSample));
        writer.Write("data"u8);
        writer.Write(length);
        var dither = new Dice(77);
        for (var i = 0; i < wave.Length; i++)
        {
            Write(wave.Left[i]);
            if (!wave.Mono)
                Write(wave.Right[i]);
        }
        return file.ToArray();

        void Write(float sample)
        {
            var value = (int)Math.Round(Math.Clamp(sample, -1f, .9999999f) * 8388607.0 + dither.Signed() * .5);
            // Dither is added after the first clamp, so the sum is limited again: 8388608 cut to
            // three bytes would read back as -8388608.
            value = Math.Clamp(value, -8388608, 8388607);
            writer.Write((byte)value);
            writer.Write((byte)(value >> 8));
            writer.Write((byte)(value >> 16));
        }
    }
}
