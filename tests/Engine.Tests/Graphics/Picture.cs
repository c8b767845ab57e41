using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>A rendered image with methods to inspect it. Positions are fractions of its size, from the lower left corner.</summary>
public sealed class Picture(PixelBlock block)
{
    public Int2 Size => block.Size;
    private byte[] Pixels => block.Pixels;

    /// <summary>The mean colour around a position.</summary>
    public Color At(float x, float y, int reach = 2)
    {
        float r = 0, g = 0, b = 0, a = 0;
        int count = 0;
        for (int py = (int)(y * Size.Y) - reach; py <= (int)(y * Size.Y) + reach; py++)
        {
            for (int px = (int)(x * Size.X) - reach; px <= (int)(x * Size.X) + reach; px++)
            {
                int at = (Math.Clamp(py, 0, Size.Y - 1) * Size.X + Math.Clamp(px, 0, Size.X - 1)) * 4;
                r += block.Pixels[at];
                g += block.Pixels[at + 1];
                b += block.Pixels[at + 2];
                a += block.Pixels[at + 3];
                count++;
            }
        }

        return new Color(r / count / 255, g / count / 255, b / count / 255, a / count / 255);
    }

    public float Brightness(float x, float y, int reach = 2)
    {
        Color color = At(x, y, reach);
        return color.R * 0.3f + color.G * 0.59f + color.B * 0.11f;
    }

    /// <summary>The fraction of pixels that meet a condition.</summary>
    public float Share(Func<Color, bool> question)
    {
        int count = 0;
        for (int i = 0; i < block.Pixels.Length; i += 4)
        {
            if (question(new Color(block.Pixels[i] / 255f, block.Pixels[i + 1] / 255f, block.Pixels[i + 2] / 255f)))
                count++;
        }

        return count / (float)(Size.X * Size.Y);
    }

    /// <summary>The fraction of pixels that differ.</summary>
    public float DifferenceTo(Picture other)
    {
        int count = 0;
        for (int i = 0; i < block.Pixels.Length; i += 4)
            count += block.Pixels.AsSpan(i, 4).SequenceEqual(other.Pixels.AsSpan(i, 4)) ? 0 : 1;
        return count / (float)(Size.X * Size.Y);
    }

    /// <summary>Saves the image beside the test program, for people to look at.</summary>
    public Picture Save(string name)
    {
        string folder = Path.Combine(AppContext.BaseDirectory, "pictures");
        Directory.CreateDirectory(folder);
        File.WriteAllBytes(Path.Combine(folder, name + ".png"), block.ToPng());
        return this;
    }
}
