namespace Vantrel.Core;

public static class SorrelNormalMapUtils
{
    /// <summary>
    /// Stores the variance of the normals in the mip levels of a normal map, so that a bumpy surface is shaded as a rough one from afar. The
    /// variance follows from the length of their mean: the more the normals differ, the shorter it is.
    /// </summary>
    public static class ImportWrapper
    {
        private const float MaxVariance = 1 / 32f, MinLength = 1e-5f;

        /// <summary>Reads a pixel from an image with four bytes a pixel. Coordinates wrap around at the edges.</summary>
        public static Vector4 GetColor(byte[] pixels, int x, int y, int width, int height)
        {
            int at = ((y + height) % height * width + (x + width) % width) * 4;
            return new Vector4(pixels[at], pixels[at + 1], pixels[at + 2], pixels[at + 3]) / byte.MaxValue;
        }

        public static Vector3 GetNormal(byte[] pixels, int x, int y, int width, int height) => NormalizeOrZero(GetColor(pixels, x, y, width, height).AsVector3() * 2 - Vector3.One);

        public static Vector3 GetAverageNormal(byte[] pixels, int x, int y, int width, int height, int footprintWidth, int footprintHeight)
        {
            Vector3 sum = Vector3.Zero;
            for (int row = 0; row < footprintHeight; row++)
            {
                for (int column = 0; column < footprintWidth; column++)
                    sum += GetNormal(pixels, x + column, y + row, width, height);
            }

            return sum / (footprintWidth * footprintHeight);
        }

        /// <summary>
        /// Normal variance by the von Mises–Fisher distribution, κ ≈ r(3 − r²)/(1 − r²) (Banerjee et al. 2005), with r as the length of the
        /// mean. From 0 for equal normals to 1 for the maximum.
        /// </summary>
        public static float GetEncodedVariance(float averageNormalLength)
        {
            float squared = averageNormalLength * averageNormalLength;
            float variance = squared < 1 ? (1 - squared) / (4 * averageNormalLength * (3 - squared)) : 0;
            return MathF.Min(variance, MaxVariance) / MaxVariance;
        }

        /// <summary>
        /// Fills the mip levels of a normal map, with four bytes a pixel, before it is first drawn. The variance is stored in blue for a map in
        /// tangent space, and in alpha for one in object space.
        /// </summary>
        public static void OnPostprocessTexture(Texture texture, bool tangentSpace, bool objectSpace)
        {
            if (!tangentSpace && !objectSpace)
                return;

            byte[] finest = texture.Levels[0];
            (int width, int height) = (texture.Width, texture.Height);
            for (int level = 1; level < texture.Levels.Length; level++)
            {
                Int2 size = texture.Info.SizeOf(level);
                for (int i = 0; i < size.X * size.Y; i++)
                {
                    Vector3 mean = GetAverageNormal(finest, i % size.X * width / size.X, i / size.X * height / size.Y, width, height, width / size.X, height / size.Y);
                    Vector3 color = (NormalizeOrZero(mean) + Vector3.One) / 2;
                    float variance = GetEncodedVariance(mean.Length());
                    Vector4 texel = tangentSpace ? new Vector4(color.X, color.Y, variance, 1) : new Vector4(color, variance);
                    for (int channel = 0; channel < 4; channel++)
                        texture.Levels[level][i * 4 + channel] = (byte)MathF.Round(texel[channel] * byte.MaxValue);
                }
            }

            for (int at = 0; at < finest.Length; at += 4)
                (finest[at + 2], finest[at + 3]) = tangentSpace ? (byte.MinValue, byte.MaxValue) : (finest[at + 2], byte.MinValue);
        }

        private static Vector3 NormalizeOrZero(Vector3 way) => way.Length() > MinLength ? Vector3.Normalize(way) : Vector3.Zero;
    }
}
