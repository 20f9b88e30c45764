import type { ChoosePictures } from './pictureLibrary.types';

export const choosePictures: ChoosePictures = (limit) =>
    new Promise((resolve) => {
        const input = Object.assign(document.createElement('input'), {
            type: 'file',
            accept: 'image/*',
            multiple: limit > 1,
            hidden: true,
        });
        const end = (files: File[]) => {
            input.remove();
            resolve(files.map((file) => ({ uri: URL.createObjectURL(file), fileName: file.name })));
        };
        input.onchange = () => end([...(input.files ?? [])]);
        input.oncancel = () => end([]);
        // Safari forgets an input that is not in the page, also while the person still chooses.
        document.body.append(input);
        input.click();
    });
