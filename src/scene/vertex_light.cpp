// The stages of the vertex pipeline that fill what is interpolated across the faces: texture coordinates and colours.
#include <algorithm>
#include <cmath>

#include "base/fast_sqrt.h"
#include "scene/stage_timer.h"
#include "scene/vertex_pipeline.h"
#include "scene/vertex_stages.h"

namespace {

constexpr CVector4 Multiply(const CVector4& a, const CVector4& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w};
}

void AddScaled(CVector4& sum, const CVector4& colour, float amount) {
    sum = sum.Add(colour.Scale(amount));
}

// ARGB from channels of 0 to 255. What is below that range becomes `below`.
uint32_t Pack(const CVector4& colour, uint32_t below) {
    const auto channel = [below](float value) {
        if (value >= 256.0f) {
            return 255u;
        }
        return value > -1.0f ? static_cast<uint32_t>(std::max(value, 0.0f)) : below;
    };
    return channel(colour.w) << 24 | channel(colour.x) << 16 | channel(colour.y) << 8 | channel(colour.z);
}

LightRecord MakeRecord(const CLight& light) {
    LightRecord record;
    record.flags = light.Flags;
    record.rangeStart = light.L1;
    record.rangeEnd = light.L2;
    record.innerCone = light.L3;
    record.exponent = light.FalloffExponent;
    record.ambient = light.Ambient.Scale(255.0f);
    record.diffuseColour = light.Diffuse.Scale(255.0f);
    record.coneCosine = light.ConeCosine;
    if ((light.Flags & kLightRange) != 0) {
        if ((light.Flags & kLightPoint) != 0) {
            record.innerCone = 1.0f / (light.L2 - light.L1);
        }
        if ((light.Flags & kLightSpot) != 0) {
            record.exponent = 1.0f / (light.L3 - light.ConeCosine);
            record.inverseRangeEnd = 1.0f / light.L2;
        }
    }
    return record;
}

// The flags that choose a light's form. Kinds that no light has yet count too.
constexpr uint32_t kFormFlags = kLightRange | kLightAttenuation | 0x7F;

// Steps from 1 at the start of a light's fall-off to 0 at its end, without a corner at either.
float FallOff(float t) {
    return 1.0f - t * t * (3.0f - 2.0f * t);
}

void AddSpot(CVector4& sum, const LightRecord& light, const CVector3& toLight, float cosine) {
    const float distance = FastSqrt(toLight.LengthSquared());
    const float s = Dot(light.direction, toLight) / distance;
    if (s > light.coneCosine) {
        AddScaled(sum, light.diffuse, std::pow(s, light.exponent) * cosine / distance);
    }
}

void AddRangePoint(CVector4& sum, const LightRecord& light, const CVector3& toLight, float cosine) {
    const float distance = FastSqrt(toLight.LengthSquared());
    if (distance < light.rangeEnd) {
        const float fallOff =
            distance <= light.rangeStart ? 1.0f : FallOff((distance - light.rangeStart) * light.innerCone);
        AddScaled(sum, light.diffuse, cosine / distance * fallOff);
    }
}

void AddRangeSpot(CVector4& sum, const LightRecord& light, const CVector3& toLight, float cosine) {
    const float distance = FastSqrt(toLight.LengthSquared());
    if (distance >= light.rangeEnd) {
        return;
    }
    const float s = Dot(light.direction, toLight) / distance;
    if (s > light.coneCosine) {
        const float cone = s > light.innerCone ? 1.0f : (s - light.coneCosine) * light.exponent;
        AddScaled(sum, light.diffuse, cosine / distance * s * cone * (1.0f - distance * light.inverseRangeEnd));
    }
}

}  // namespace

void LightContribution(CVector4& sum, const LightRecord& light, const CVector3& position, const CVector3& normal) {
    const uint32_t kind = light.flags & kFormFlags;
    if (kind == kLightDirectional || kind == kLightObjectDirectional) {
        const float cosine = Dot(light.direction, normal);
        if (cosine > 0.0f) {
            AddScaled(sum, light.diffuse, cosine);
        }
        return;
    }
    const CVector3 toLight = light.position - position;
    const float cosine = Dot(toLight, normal);  // times the distance
    if (!(cosine > 0.0f)) {
        return;
    }
    switch (kind) {
        case kLightPoint:
            AddScaled(sum, light.diffuse, cosine / FastSqrt(toLight.LengthSquared()));
            break;
        case kLightSpot:
            AddSpot(sum, light, toLight, cosine);
            break;
        case kLightRange | kLightPoint:
            AddRangePoint(sum, light, toLight, cosine);
            break;
        case kLightRange | kLightSpot:
            AddRangeSpot(sum, light, toLight, cosine);
            break;
        default:
            break;
    }
}

uint32_t CVertexPipeline::ComputeTexCoords(const CMeshInstance& mesh) {
    const StageTimer timer(Diagnostics.texCoords);
    const TexCoord* const stored = (mesh.Flags & kMeshTexCoords) != 0 ? mesh.CornerUVs.data() : nullptr;
    uint32_t present = 0;
    for (int stage = 0; stage < 2; ++stage) {
        TexResult[stage] = nullptr;
        if (TexMode[stage] == kTexCoordsOfMesh) {
            TexResult[stage] = stored;
        } else if (TexMode[stage] == kTexCoordsScaled && stored != nullptr) {
            const TexCoord scale = TexScale[stage];
            const TexCoord offset = TexOffset[stage];
            for (uint32_t corner = 0; corner < mesh.CornerCount; ++corner) {
                if ((ActiveFaceCodes[corner / 3] & kClipOutside) == 0) {
                    CornerUV[stage][corner] = {scale.u * stored[corner].u + offset.u,
                                               scale.v * stored[corner].v + offset.v};
                }
            }
            TexResult[stage] = CornerUV[stage].data();
        }
        if (TexResult[stage] != nullptr) {
            present |= stage == 0 ? kRenderTexture0 : kRenderTexture1;
        }
    }
    return present;
}

void CVertexPipeline::PrepareLights(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh,
                                    uint32_t flags) {
    const StageTimer timer(Diagnostics.lighting);
    const bool cameraSpace = (flags & kRenderCameraSpace) != 0;
    const Placement& space = cameraSpace ? camera.Frame.World() : frame.World();
    const CVector3 middle = cameraSpace ? frame.GetPosition(&camera.Frame) : mesh.Box.centre;
    LightRecords.clear();
    for (const CLight* light : Lights) {
        if (!cameraSpace && (light->Flags & kLightOff) != 0) {
            continue;
        }
        LightRecord& record = LightRecords.emplace_back(MakeRecord(*light));
        const Placement& place = light->Frame.World();
        record.position = space.ToInner(place.position);
        if ((light->Flags & (kLightDirectional | kLightSpot)) != 0) {
            record.direction = space.orientation.RotateInverse(place.orientation.Rotate({0.0f, 0.0f, -1.0f}));
        }
        if ((light->Flags & kLightObjectDirectional) != 0) {
            record.direction = FastNormalize(record.position - middle);
        }
    }
}

const uint32_t* CVertexPipeline::LightVertices(const CMeshInstance& mesh, uint32_t flags) {
    const StageTimer timer(Diagnostics.lighting);
    const bool cameraSpace = (flags & kRenderCameraSpace) != 0;
    if (cameraSpace && !LightRecords.empty()) {
        const StageTimer normalTimer(Diagnostics.normals);
        PickVertexStages().RebuildVertexNormals(FaceNormals.data(), FaceCodes.data(), ClipCodes.data(), mesh,
                                                VertexNormals.data());
    }
    Materials.resize(std::max(Materials.size(), mesh.GroupVertexCounts.size()));
    uint32_t end = 0;
    for (size_t group = 0; group < mesh.GroupVertexCounts.size(); ++group) {
        const uint32_t first = end;
        end += mesh.GroupVertexCounts[group];
        const CMaterial* const material = Materials[group];
        if (material == nullptr) {
            continue;
        }
        if (LightRecords.empty()) {
            std::fill_n(Colours.begin() + first, end - first, Pack(material->Emissive.Scale(255.0f), 255));
        } else {
            LightGroup(mesh, first, end, *material, cameraSpace);
        }
    }
    return Colours.data();
}

void CVertexPipeline::LightGroup(const CMeshInstance& mesh, uint32_t first, uint32_t end, const CMaterial& material,
                                 bool cameraSpace) {
    CVector4 ambient;
    for (LightRecord& light : LightRecords) {
        light.diffuse = Multiply(material.Diffuse, light.diffuseColour);
        if ((light.flags & kLightAmbient) != 0) {
            ambient = ambient.Add(light.ambient);
        }
    }
    const CVector4 base = Multiply(material.Ambient, ambient).Add(material.Emissive.Scale(255.0f));

    for (uint32_t i = first; i < end; ++i) {
        const uint16_t p = mesh.RenderVertexPosition[i];
        if ((ClipCodes[p] & (kClipUsed | kClipFar | kClipNear)) == 0) {
            continue;
        }
        CVector3 position = mesh.Positions[p];
        CVector3 normal(mesh.Normals[i].x, mesh.Normals[i].y, mesh.Normals[i].z);
        if (cameraSpace) {
            const VertexNormal& n = VertexNormals[mesh.RenderVertexNormal[i]];
            position = {ViewVerts[p].x, ViewVerts[p].y, ViewVerts[p].z};
            normal = {n.x, n.y, n.z};
        }
        CVector4 sum = base;
        for (const LightRecord& light : LightRecords) {
            LightContribution(sum, light, position, normal);
        }
        Colours[i] = Pack(sum, 0);
    }
}
