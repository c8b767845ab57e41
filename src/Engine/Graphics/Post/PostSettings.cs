/*
 * Collects the post-processing values of one camera from any number of profiles. A value starts at
 * its default, and each call of Add moves it towards what a profile sets, so the order of calls
 * matters and the last profile weighs most. Numbers and colours are blended, while switches, modes
 * and objects are replaced once the fraction reaches a half. GradingSettings is kept apart because
 * FinalPass compares it as a whole to see whether its table is still valid.
 */
namespace Vantrel.Engine;

/// <summary>Post-processing settings of one camera.</summary>
internal record struct PostSettings()
{
    /// <summary>
    /// The defaults apply only through new PostSettings(); default(PostSettings) would leave all
    /// fields zero, even the bloom's threshold and the filter colour.
    /// </summary>
    public GradingSettings Grading = new();
    public float BloomIntensity = 0;
    public float BloomThreshold = 1;
    public float BloomSpread = 0.6f;
    public float VignetteIntensity = 0;
    public float VignetteSoftness = 0.4f;
    public Color VignetteColor = Color.Black;
    public Vector2 VignetteCenter = new(0.5f);
    public bool VignetteIsRound = false;
    public DepthOfField? DepthOfField = null;
    public MotionBlur? MotionBlur = null;
    public IndirectLight? IndirectLight = null;

    /// <summary>Blends what a profile sets over the current values; a fraction of 1 replaces them.</summary>
    public void Add(PostProfile profile, float fraction)
    {
        Grading.Add(profile, fraction);
        Blend(ref BloomIntensity, profile.BloomIntensity, fraction);
        Blend(ref BloomThreshold, profile.BloomThreshold, fraction);
        Blend(ref BloomSpread, profile.BloomSpread, fraction);
        Blend(ref VignetteIntensity, profile.VignetteIntensity, fraction);
        Blend(ref VignetteSoftness, profile.VignetteSoftness, fraction);
        Blend(ref VignetteColor, profile.VignetteColor, fraction);
        if (profile.VignetteCenter is { } center)
            VignetteCenter = Vector2.Lerp(VignetteCenter, center, fraction);
        if (fraction < 0.5f)
            return;

        // The settings objects below are shared with the profile, not copied, so they must not be
        // changed through this struct.
        VignetteIsRound = profile.VignetteIsRound ?? VignetteIsRound;
        DepthOfField = profile.DepthOfField ?? DepthOfField;
        // An inactive motion blur counts as not set: it leaves that of an earlier profile in place
        // instead of switching it off. The same goes for indirect light.
        MotionBlur = profile.MotionBlur is { Active: true } blur ? blur : MotionBlur;
        IndirectLight = profile.IndirectLight is { Active: true } light ? light : IndirectLight;
    }

    public static void Blend(ref float value, float? wanted, float fraction)
    {
        // Null leaves the value alone. Two profiles that want 1, each at a fraction of 0.5, take 0
        // to 0.5 and then to 0.75. The fraction isn't clamped, so callers must keep it from 0 to
        // 1.
        if (wanted is { } other)
            value += (other - value) * fraction;
    }

    public static void Blend(ref Color value, Color? wanted, float fraction)
    {
        if (wanted is { } other)
            value = Color.Lerp(value, other, fraction);
    }
}

/// <summary>The settings that turn one colour into another, whatever its position. All of them are baked into one table.</summary>
internal record struct GradingSettings()
{
    /// <summary>
    /// A new field here takes part in the comparison by itself, but must also be sent to the shader
    /// in FinalPass.TableFor.
    /// </summary>
    public float Exposure = 0;
    public float Contrast = 0;
    public float Saturation = 0;
    public float Hue = 0;
    public Color Filter = Color.White;
    public ToneMapping ToneMapping = ToneMapping.Filmic;
    public Texture? LookUp = null;
    /// <summary>
    /// Starts at 1, so a profile that sets only a lookup table gets its full effect.
    /// </summary>
    public float LookUpShare = 1;

    public void Add(PostProfile profile, float fraction)
    {
        PostSettings.Blend(ref Exposure, profile.Exposure, fraction);
        PostSettings.Blend(ref Contrast, profile.Contrast, fraction);
        PostSettings.Blend(ref Saturation, profile.Saturation, fraction);
        PostSettings.Blend(ref Hue, profile.Hue, fraction);
        PostSettings.Blend(ref Filter, profile.Filter, fraction);
        PostSettings.Blend(ref LookUpShare, profile.LookUpShare, fraction);

        // These cannot be blended: a profile replaces them if its fraction is at least a half.
        if (fraction >= 0.5f)
        {
            ToneMapping = profile.ToneMapping ?? ToneMapping;
            LookUp = profile.LookUp ?? LookUp;
        }
    }
}
