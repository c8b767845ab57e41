namespace Vantrel.Engine;

/// <summary>Which sides of a triangle are culled. The numbers are stored in material files.</summary>
public enum CullMode { None = 0, Front = 1, Back = 2 }

/// <summary>Compares distances: <see cref="LessEqual"/> shows what is as near or nearer. The numbers are stored in material files.</summary>
public enum DepthTest { Off = 0, Never = 1, Less = 2, Equal = 3, LessEqual = 4, Greater = 5, NotEqual = 6, GreaterEqual = 7, Always = 8 }

/// <summary>Factor of a colour in blending. The numbers are stored in material files.</summary>
public enum BlendFactor
{
    Zero = 0, One = 1, TargetColor = 2, SourceColor = 3, OneMinusTargetColor = 4, SourceAlpha = 5,
    OneMinusSourceColor = 6, TargetAlpha = 7, OneMinusTargetAlpha = 8, SourceAlphaSaturate = 9, OneMinusSourceAlpha = 10
}

/// <summary>Culling, depth test and blending of a draw call.</summary>
public readonly record struct DrawState(CullMode Cull, DepthTest Test, bool WritesDepth, BlendFactor Source, BlendFactor Target, int ColorMask)
{
    public static readonly DrawState Opaque = new(CullMode.Back, DepthTest.LessEqual, true, BlendFactor.One, BlendFactor.Zero, AllColors);

    /// <summary>No culling, no depth, no blending.</summary>
    public static readonly DrawState Screen = new(CullMode.None, DepthTest.Off, false, BlendFactor.One, BlendFactor.Zero, AllColors);

    private const int AllColors = 15;

    private static readonly ShaderProperty CullId = ShaderProperty.Id("_Cull");
    private static readonly ShaderProperty TestId = ShaderProperty.Id("_ZTest");
    private static readonly ShaderProperty WriteId = ShaderProperty.Id("_ZWrite");
    private static readonly ShaderProperty SourceId = ShaderProperty.Id("_SrcBlend");
    private static readonly ShaderProperty TargetId = ShaderProperty.Id("_DstBlend");
    private static readonly ShaderProperty MaskId = ShaderProperty.Id("_ColorMask");
    private static readonly ShaderProperty CoverId = ShaderProperty.Id("_AlphaToMask");

    /// <summary>
    /// Whether alpha determines how many samples of a pixel are covered (alpha to coverage). Leaves get soft edges without sorting.
    /// </summary>
    public bool AlphaToCoverage { get; init; }

    /// <summary>Whether the mesh is mirrored, which reverses the winding of its triangles.</summary>
    public bool IsMirrored { get; init; }

    public bool Blends => Source != BlendFactor.One || Target != BlendFactor.Zero;

    public static bool IsStateProperty(ShaderProperty property) =>
        property == CullId || property == TestId || property == WriteId || property == SourceId || property == TargetId || property == MaskId
        || property == CoverId;

    /// <summary>
    /// Returns the state in which a pass draws a material. Values of the pass take precedence, then those of the material, then those of the
    /// shader.
    /// </summary>
    internal static DrawState Of(Material material, ShaderPass pass)
    {
        return new DrawState(
            (CullMode)Value(CullId, (int)CullMode.Back),
            (DepthTest)Value(TestId, (int)DepthTest.LessEqual),
            Value(WriteId, 1) != 0,
            (BlendFactor)Value(SourceId, (int)BlendFactor.One),
            (BlendFactor)Value(TargetId, (int)BlendFactor.Zero),
            Value(MaskId, AllColors))
        {
            AlphaToCoverage = Value(CoverId, 0) != 0
        };

        int Value(ShaderProperty property, int usual)
        {
            if (pass.State.TryGetValue(property, out int fixedValue))
                return fixedValue;
            return material.TryGet(property, out _) || material.Has(property) ? (int)material.GetFloat(property) : usual;
        }
    }
}
