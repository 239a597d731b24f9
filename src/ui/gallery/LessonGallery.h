#pragma once

/// Registers the scene "Gallery/Lesson", which shows a lesson's arrow, mouse pointer and veil.
void RegisterLessonGallery();
